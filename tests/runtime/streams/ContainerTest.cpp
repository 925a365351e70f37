/*
 * Binds two services that need each other, Lobby and Store, and checks what a container makes, in
 * which order, and when it ends. Constructors, Initialize, Dispose and destructors append words to
 * the shared string events, so a life cycle can be compared as one text. ContainerTest works with
 * containers directly. InjectionTest works with components, which get their services from the
 * current container, from a Placement or from installers on an object above them. Both fixtures
 * empty events when constructed, because the string outlives a single test.
 */
#include "runtime/streams/Installer.h"
#include "tests/Fixture.h"

#include <gtest/gtest.h>

using namespace Runtime;

namespace {

std::string events;

class IStore {
public:
    virtual ~IStore() = default;
    virtual std::string Sells() = 0;
};
class IRecovery {
public:
    virtual ~IRecovery() = default;
};
class Lobby;

// Neither Store nor Lobby touches its injected member in its constructor, which is what lets them
// need each other. The first use comes in Initialize or later, when both exist.
class Store : public IStore, public IRecovery, public IInitializable, public IDisposable, public Owner {
public:
    Store() { events += "store "; }
    ~Store() override { events += "~store "; }
    void Initialize() override { events += "open "; }
    void Dispose() override { events += "close "; }
    std::string Sells() override;

    Injected<Lobby> lobby; // and the lobby needs the store
};

class Lobby : public IInitializable {
public:
    explicit Lobby(std::string name) : name(std::move(name)) { events += "lobby "; }
    ~Lobby() override { events += "~lobby "; }
    void Initialize() override { events += "enter:" + store->Sells() + " "; }

    std::string name;
    Injected<IStore> store;
};

// Stands below Lobby because the member access needs the complete type.
std::string Store::Sells() {
    return "coins in " + lobby->name;
}

struct Ticket {
    Injected<IStore> store;
    Injected<Container> container;
    int number = 0;
};

class ContainerTest : public testing::Test {
protected:
    ContainerTest() { events.clear(); }
    // Only a BindingError becomes text; any other exception leaves the helper and fails the test.
    // The result is "none" when nothing was thrown.
    static std::string Error(std::function<void()> does) {
        try {
            does();
        } catch (const BindingError& error) {
            return error.what();
        }
        return "none";
    }
};

}

TEST_F(ContainerTest, MakesThenInitializesInBindingOrderAndDisposes) {
    {
        Container container;
        container.Bind<Lobby>("Paris");
        container.Bind<Store>().As<IStore>();
        container.Bind<Ticket>(); // nobody asks for one
        EXPECT_EQ(events, "");
        container.Start();
        // Both objects are made before either is initialized. Lobby was bound first, so its
        // Initialize already calls the store, which has yet to open.
        EXPECT_EQ(events, "lobby store enter:coins in Paris open ");

        events.clear();
        container.Bind<Store>().WithId("second");
        container.Start(); // only what is new
        EXPECT_EQ(events, "store open ");
        events.clear();
    }
    // Dispose has run on both stores before the first destructor, so a service can still reach
    // others while it closes. Destruction then goes backwards through the order of creation.
    EXPECT_EQ(events, "close close ~store ~store ~lobby ");
}

TEST_F(ContainerTest, FindsObjectsUnderTheirContractsAlone) {
    Container container;
    container.Bind<Lobby>("Rome");
    container.Bind<Store>().As<IStore>();
    // A contract bound to nothing gives null from Find, but Resolve still throws.
    container.BindNone<IRecovery>();
    EXPECT_EQ(&container.Resolve<IStore>(), &container.Resolve<IStore>());
    EXPECT_EQ(&container.Resolve<Container>(), &container);
    // As<IStore> replaces the object's own class as its contract. Interfaces it merely implements,
    // such as IInitializable, do not become contracts either.
    EXPECT_FALSE(container.IsBound<Store>());
    EXPECT_FALSE(container.IsBound<IInitializable>());
    EXPECT_EQ(container.Find<IRecovery>(), nullptr);
    EXPECT_NE(Error([&] { container.Resolve<IRecovery>(); }).find("IRecovery"), std::string::npos);
    EXPECT_NE(Error([&] { container.Resolve<Store>(); }).find("not bound"), std::string::npos);
    // A second binding for the same contract is accepted here. The conflict shows when one object
    // is asked for, while ResolveAll returns both.
    container.Bind<Store>().As<IStore>();
    EXPECT_NE(Error([&] { container.Resolve<IStore>(); }).find("more than once"), std::string::npos);
    EXPECT_EQ(container.ResolveAll<IStore>().size(), 2u);
}

TEST_F(ContainerTest, AMissingBindingNamesBothClasses) {
    Container container;
    container.Bind<Store>().As<IStore>();
    // Ticket needs a Store and the Store needs a Lobby. The message names the class whose own need
    // failed, not the Ticket that was asked for.
    auto error = Error([&] { container.Make<Ticket>(); });
    EXPECT_NE(error.find("Store needs"), std::string::npos) << error;
    EXPECT_NE(error.find("Lobby"), std::string::npos) << error;
    EXPECT_NE(Error([] { Ticket().store->Sells(); }).find("IStore"), std::string::npos) << "made by no container";
}

TEST_F(ContainerTest, Lifetimes) {
    Container container;
    container.Bind<Ticket>().Transient().AtStart().WithId("new");
    // Ticket has an IStore member, and binding the contract to nothing lets tickets be made
    // without a store.
    container.BindNone<IStore>();
    container.Start();
    EXPECT_NE(&container.Resolve<Ticket>("new"), &container.Resolve<Ticket>("new"));

    Ticket mine;
    // The container hands out this very object, which lives on the stack and so cannot be the
    // container's to delete.
    container.BindInstance(mine).WithId("mine");
    EXPECT_EQ(&container.Resolve<Ticket>("mine"), &mine);

    int provided = 0;
    container.BindProvider<Ticket>([&] {
        auto ticket = std::make_shared<Ticket>();
        ticket->number = ++provided;
        return ticket;
    });
    struct Widget {
        Injected<Ticket> ticket;
    };
    auto one = container.Make<Widget>(), two = container.Make<Widget>();
    // Read after the provider has run a second time, so the 1 shows that the first widget still
    // holds its own ticket.
    EXPECT_EQ(one->ticket->number, 1) << "kept by who got it";
    EXPECT_EQ(two->ticket->number, 2);
}

TEST_F(ContainerTest, AChildAddsToItsParentAndEndsAlone) {
    Container project;
    project.Bind<Lobby>("Oslo");
    project.Bind<Store>().As<IStore>().AtStart();
    project.Start();
    {
        Container scene(&project);
        Container::SetCurrent(&scene);
        scene.Bind<Lobby>("Bergen");
        scene.Bind<Store>().As<IStore>().WithId("scene");
        // The scene's store is bound under an id, so a plain IStore comes from the parent. That
        // store keeps the parent's lobby although the scene binds one of its own.
        EXPECT_EQ(scene.Make<Ticket>()->store->Sells(), "coins in Oslo") << "the parent's objects see the parent only";
        EXPECT_EQ(&*scene.Make<Ticket>()->container, &scene);
        EXPECT_EQ(scene.Resolve<IStore>("scene").Sells(), "coins in Bergen");
        EXPECT_EQ(scene.ResolveAll<IStore>().size(), 2u);
        events.clear();
    }
    // Ending the child closes and destroys its own two objects and leaves the parent's alone.
    EXPECT_EQ(events, "close ~lobby ~store ");
    // The scene was current when it ended, and its parent took over.
    EXPECT_EQ(Container::Current(), &project);
    Container::SetCurrent(nullptr);
}

TEST_F(ContainerTest, AServiceIsNotUsedAfterItsContainer) {
    auto container = std::make_unique<Container>();
    container->Bind<Lobby>("Rome");
    container->Bind<Store>().As<IStore>();
    // The ticket is kept by the test and outlives the container. Its injected members notice this:
    // using the store throws instead of reaching a destroyed object, and the container member
    // tests as false.
    auto ticket = container->Make<Ticket>();
    EXPECT_EQ(ticket->store->Sells(), "coins in Rome");
    container.reset();
    EXPECT_THROW(ticket->store->Sells(), BindingError);
    EXPECT_FALSE(ticket->container);
}

namespace {

class Guest : public Component {
public:
    void Awake() override { events += store ? store->Sells() + " " : "nothing "; }
    void OnDestroy() override {
        // Calls into the store, so the store must still exist while components are being
        // destroyed.
        if (store) events += "bye:" + store->Sells() + " ";
    }
    Injected<IStore> store;
};
class LobbyInstaller : public Installer {
public:
    void InstallBindings(Container& container) override { container.Bind<Lobby>(city); }
    std::string city = "Wien";
};
class StoreInstaller : public Installer {
public:
    void InstallBindings(Container& container) override { container.Bind<Store>().As<IStore>(); }
};
class InjectionTest : public Tests::WorldTest {
protected:
    InjectionTest() {
        project.Bind<Lobby>("Oslo");
        project.Bind<Store>().As<IStore>();
        project.Start();
        other.Bind<Lobby>("Lima");
        other.Bind<Store>().As<IStore>();
        events.clear();
    }
    ~InjectionTest() override {
        // This body runs before the members project and other are destroyed, so guests that say
        // goodbye to their store during the clearing still find it.
        Container::SetCurrent(nullptr);
        Scene::Clear();
    }

    Container project, other;
};

}

TEST_F(InjectionTest, ComponentsAreInjectedBeforeTheyWake) {
    SceneObject::Create("alone").Add<Guest>();
    EXPECT_EQ(events, "nothing ") << "no container";
    Container::SetCurrent(&project);
    // Having both stores made by now keeps the words of their construction out of the text
    // compared below.
    project.Resolve<IStore>();
    other.Resolve<IStore>();

    events.clear();
    SceneObject& guest = SceneObject::Create("guest");
    guest.Add<Guest>();
    // The copy takes its store from the given container, neither from the current one nor from the
    // object it was copied from.
    Instantiate(guest, Placement{.container = &other});
    EXPECT_EQ(events, "coins in Oslo coins in Lima ");
}

TEST_F(InjectionTest, TheInstallersOfAnObjectServeItAndWhatIsBelowTogether) {
    Container::SetCurrent(&project);
    SceneObject& hall = SceneObject::Create("hall");
    // While the hall is inactive the guest below it does not wake, so the installers can be added
    // first. The copy stays asleep as well until it is activated.
    hall.SetActive(false);
    SceneObject::Create("guest", &hall).Add<Guest>();
    hall.Add<LobbyInstaller>();
    hall.Add<StoreInstaller>();
    project.Resolve<IStore>();

    events.clear();
    SceneObject& copy = Instantiate(hall);
    copy.SetActive(true);
    Frames();
    // Both installers fill one container: the store from one finds the lobby from the other, hence
    // Wien and not Oslo. The guest's need makes the store, which brings in the lobby. Initialize
    // then follows binding order, lobby first.
    EXPECT_EQ(events, "store lobby coins in Wien enter:coins in Wien open ")
        << "the views wake before the services start";
    events.clear();
    copy.DestroyNow();
    // Compares only the text before the first destructor word: the store closes, then the guest
    // still gets an answer from it.
    EXPECT_EQ(events.substr(0, events.find('~')), "close bye:coins in Wien ");
}
