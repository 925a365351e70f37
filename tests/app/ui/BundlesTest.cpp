// Bundles that only a server has, from the first start to the day they expire.
#include "app/core/start/Services.h"
#include "app/net/models/ContentResponses.h"
#include "app/net/requests/IRequestService.h"
#include "app/net/responses/IResponseService.h"
#include "app/stock/SimpleImageLoaders.h"
#include "app/ui/assets/AddressablesManager.h"
#include "app/ui/assets/IThemesManager.h"
#include "app/ui/images/IImageDownloadManager.h"
#include "app/ui/images/PictureFiles.h"
#include "runtime/data/Settings.h"
#include "runtime/device/Device.h"
#include "runtime/device/Files.h"
#include "tests/runtime/assets/TestBundles.h"
#include "tests/runtime/net/WebPeer.h"
#include "tools/pack/Files.h"

using namespace App;
using Tests::WebPeer;
namespace fs = std::filesystem;

namespace {

// Requests are appended without a separator, so a command asked for twice reads as its name
// doubled. No answer comes by itself: a test sends one through themes.
struct GameServer : IRequestService, IResponseService<FeaturesThemesResponse> {
    void SendExtensionRequest(std::string_view command, KeyValueObject) override { asked += command; }
    const Observable<FeaturesThemesResponse>& OnReceived() const override { return themes; }
    std::string asked;
    Subject<FeaturesThemesResponse> themes;
};

// One start of the app.
struct AppRun {
    // The clock comes from outside and is shared, so a later run goes on at the time where the one
    // before it stopped.
    AppRun(std::shared_ptr<TestTime> time, const std::string& host) : world(time) {
        world.waitsForPending = true;
        Bundles::AddShipped();
        services.Bind<HostsConfig>(HostsConfig{.StaticAssets = host});
        services.Bind<ScreensConfig>();
        services.BindInstance(connection);
        services.BindInstance(server).As<IRequestService, IResponseService<FeaturesThemesResponse>>();
        BindServices({"ImageDownloadManager", "AddressablesManager", "AssetsCacheManager", "ThemesManager"}, services);
        services.Start();
    }
    // The world is made first and goes last, around everything else. The connection and the server
    // stand before the container that refers to them, so they outlive it.
    World world;
    SmartfoxConnectionState connection;
    GameServer server;
    Container services;
    Owner owner;
};

class BundlesTest : public testing::Test {
protected:
    BundlesTest() {
        // Settings are on the device and survive a test, so they are cleared before a run can read
        // them.
        Settings::DeleteEverything();
        setenv("XDG_CACHE_HOME", cache.c_str(), 1);
        Bundle("early", R"({"download": "DownloadOnLoading"})", {"Early", "scenes/TestLobby"});
        Bundle("shop", R"({"download": "DownloadInLobby", "ShowDownloading": true, "DownloadingInfo": "Shop",
                           "Screens": {"StoreScreen": {"NestedInCanvas": false}}})",
               {"StoreScreen", "StoreButton"});
        // Both this and shop are fetched in the lobby; the priority puts this one first, which the
        // first test sees in its stages.
        Bundle("urgent", R"({"download": "DownloadInLobby", "Priority": 5})", {"Urgent"});
        Bundle("snow", R"({"download": "DownloadWhenNeeded", "theme": "snow"})", {"snow/StoreButton"});
        Bundle("slot", R"({"download": "DownloadWhenNeeded", "labels": ["TestSlot"]})", {"Reels"});
        bundles.Add("slot/pictures/testcherry.svg", Tests::TestBundles::Square(16));
        // Packing writes the catalogue and the pages. ServeAll and the search for a picture below
        // read the packed folder, so they must come after it.
        bundles.Pack();
        ServeAll();
        Serve("configs/AppCacheConfig.txt", R"({"TextureExpirationDays": 10, "BundleExpirationDays": 30})");
        for (auto& page : fs::directory_iterator(bundles.Folder() / "slot/pages"))
            picture = Pack::ReadFile(page.path());
    }
    ~BundlesTest() override {
        // The app has to end before its cache folder is deleted under it. The pictures lie beside
        // the settings and not in the cache, so they are removed separately.
        app.reset();
        setenv("XDG_CACHE_HOME", usualCache.c_str(), 1);
        fs::remove_all(cache);
        fs::remove_all(Settings::Folder() + "/pictures");
    }

    // Each template has a child that is called as its key, without slashes.
    void Bundle(const std::string& name, std::string_view about, std::initializer_list<std::string> templates) {
        bundles.Add(name + "/bundle.json", about);
        for (std::string key : templates) {
            // The file keeps the slashes and the child loses them: "snow/StoreButton" in the
            // bundle snow becomes snow/templates/snow/StoreButton.json with a child
            // "snowStoreButton". That name is how Seen tells a themed template from the usual one.
            const std::string file = fmt::format("{}/templates/{}.json", name, key);
            std::erase(key, '/');
            bundles.Add(file, fmt::format(R"({{"children": [{{"name": "{}"}}]}})", key));
        }
    }
    void Serve(const std::string& path, std::string_view content) {
        peer.Set("/" + path, WebPeer::Answer("200 OK", content));
    }
    // The refusal takes the place of the content at that path until Serve or ServeAll puts it
    // back.
    void Refuse(const std::string& path) { peer.Set("/" + path, WebPeer::Answer("503 Away", "")); }
    template <class F>
    void ForEachFile(F action) {
        for (auto& file : fs::recursive_directory_iterator(bundles.Folder()))
            if (file.is_regular_file()) action(file.path().lexically_relative(bundles.Folder()).string(), file.path());
    }
    void ServeAll() {
        ForEachFile([this](auto path, auto file) { Serve(path, Pack::ReadFile(file)); });
    }

    // A restart on the same device: the old run is gone before the next begins, while the cache,
    // the settings, the peer and the clock stay as they are.
    void Start() {
        app.reset();
        app.emplace(time, peer.Address(""));
    }
    // The default is 30 frames of a sixtieth, half a second of test time.
    void Frames(int count = 30, double seconds = 1.0 / 60) {
        for (int i = 0; i < count; ++i) {
            time->Advance(seconds);
            app->world.RunFrame();
        }
    }
    void StartAndWait() { Start(), Frames(); }
    IAddressablesManager& Addressables() { return app->services.Resolve<IAddressablesManager>(); }
    IImageDownloadManager& Images() { return app->services.Resolve<IImageDownloadManager>(); }

    // Gives the load 30 frames and then tells its outcome as text: the name of the template's
    // first child, the text of the error, or "nothing yet" while it is still pending.
    std::string Seen(Async<Asset<Template>> load) {
        Frames();
        if (!load.IsDone()) return "nothing yet";
        return load.HasValue() ? load.Value()->Root().Child(0).Name() : AsAsyncError(load.Error()).what();
    }
    // A bundle counts as here when nothing of it is left to download. The order is that of the
    // list and not of arrival, so "early shop urgent" does not say that shop came before urgent.
    std::string OnTheDevice() {
        std::string here;
        for (std::string name : {"early", "shop", "urgent", "snow", "slot"})
            if (Assets::DownloadSize(Bundles::KeyOf(name)) == 0) here += (here.empty() ? "" : " ") + name;
        return here;
    }
    bool HasPicture(std::string_view path, bool storeRam = false) {
        Asset<Texture> got;
        Images().LoadTexture(
            peer.Address(path), [&](Asset<Texture> texture) { got = texture; }, storeRam);
        Frames(12);
        return got && got->Width() >= 16;
    }

    Log::Capture log;
    Tests::TestBundles bundles;
    WebPeer peer;
    std::string picture, usualCache = getenv("XDG_CACHE_HOME");
    fs::path cache = fs::temp_directory_path() / fmt::format("bundle-cache-{}", getpid());
    std::shared_ptr<TestTime> time = std::make_shared<TestTime>();
    std::optional<AppRun> app;
};

}

TEST_F(BundlesTest, EachComesAtItsTimeAndASecondStartDownloadsNothing) {
    StartAndWait();
    ASSERT_TRUE(Addressables().IsReady());
    EXPECT_EQ(OnTheDevice(), "");
    // The question itself sets the download going: the 30 frames before it brought nothing, and
    // the 30 after it bring early. The bundles for the lobby still wait for the lobby's scene.
    EXPECT_FALSE(Addressables().IsLoadingBundlesDownloaded());
    Frames();
    EXPECT_TRUE(Addressables().IsLoadingBundlesDownloaded());
    EXPECT_EQ(OnTheDevice(), "early");

    Addressables().LoadScene("TestLobby");
    auto* view = Scene::FindByType<AssetDownloadView>(true);
    std::vector<std::string> stages;
    std::string info;
    // The loop's own step runs the frame, so each pass looks at one frame. A stage is added when
    // the set of bundles has changed, and info keeps the last text that was shown, even after the
    // view has closed.
    for (int frame = 0; frame < 60; ++frame, Frames(1)) {
        if (stages.empty() || stages.back() != OnTheDevice()) stages.push_back(OnTheDevice());
        if (auto* text = view->Object().GetInChildren<Text>()) info = text->GetText();
    }
    EXPECT_EQ(stages, (std::vector<std::string>{"early", "early urgent", "early shop urgent"}));
    EXPECT_EQ(info, "Shop 100%");
    EXPECT_FALSE(view->Object().IsActive());
    EXPECT_EQ(AsAsyncError(Addressables().LoadSceneHandle("TestLobby").Error()).kind, AsyncError::Kind::Cancelled);

    // Everything but the catalogue is refused now, so the second start can succeed only with what
    // the first one left on the device.
    ForEachFile([this](auto path, auto) { path == "catalogue.json" ? void() : Refuse(path); });
    StartAndWait();
    EXPECT_TRUE(Addressables().IsLoadingBundlesDownloaded());
    EXPECT_EQ(Seen(Addressables().GetScreenAsset("StoreScreen")), "StoreScreen");
    EXPECT_EQ(log.Count(Log::Level::Error), 0) << log.Text();
}

TEST_F(BundlesTest, WithoutTheServerWhatShipsIsServedAndTheRestWaits) {
    // Without the catalogue the app cannot know whether Reels exists, so that load stays pending
    // instead of failing. What ships with the app is there regardless.
    Refuse("catalogue.json");
    Start();
    auto far = Addressables().GetViewAsset("Reels");
    auto shipped = Addressables().GetPopupAsset("PrivacyPopup");
    EXPECT_EQ(Seen(far), "nothing yet");
    EXPECT_TRUE(shipped.HasValue());
    EXPECT_FALSE(Addressables().IsReady());

    ServeAll();
    // Three seconds pass in ten steps, time for the catalogue to be asked for again. The old
    // request for Reels then completes without being repeated.
    Frames(10, 0.3);
    EXPECT_EQ(Seen(far), "Reels");
    EXPECT_EQ(Seen(Addressables().GetPopupAsset("StoreScreen")), "data is null") << "it is a screen";
    EXPECT_EQ(Seen(Addressables().GetViewAsset("Nowhere")), "data is null");

    std::string screens;
    for (auto& screen : app->services.Resolve<ScreensConfig>().ScreenData)
        screens += fmt::format("{}:{} ", screen.ScreenType, screen.NestedInCanvas);
    // No bundle.json here mentions RegionalBanScreen, yet it is listed with true; StoreScreen has
    // its false from the bundle shop.
    EXPECT_NE(screens.find("RegionalBanScreen:true"), screens.npos) << "by its class alone: " << screens;
    EXPECT_NE(screens.find("StoreScreen:false"), screens.npos);
}

TEST_F(BundlesTest, ADownloadThatBrokeOffIsTakenUpAfterTheReconnection) {
    StartAndWait();
    Refuse("slot/templates/Reels.json");
    Refuse("urgent/templates/Urgent.json");
    std::string told;
    float progress = 0;
    auto tell = [&](std::string name) { return [&told, name](bool ok) { told += fmt::format("{}:{} ", name, ok); }; };
    Addressables().DownloadBundleByKey(
        "TestSlot", [&](auto& status) { progress = status.Fraction(); }, tell("slot"));
    // The cancel function is called as soon as it is handed over. Its callback is not told of
    // anything, neither now nor after the reconnection, so "cancelled" is missing from both lists.
    Addressables().DownloadBundleByKey("Early", nullptr, tell("cancelled"), [](auto cancel) { cancel(); });
    Addressables().DownloadBundle("Urgent", {}, tell("urgent"));
    Addressables().DownloadBundle("Nowhere", {}, tell("unknown"));
    Frames();
    // The unknown bundle was asked for last and fails first. The exchange clears the list, so the
    // next check holds just what is told after the reconnection.
    EXPECT_EQ(std::exchange(told, {}), "unknown:false slot:false urgent:false ");
    EXPECT_TRUE(log.Has("Addressables ErrorHandler: "));

    ServeAll();
    app->connection.CurrentConnectionState.Set(ConnectionState::Connected);
    Frames();
    // The two broken downloads finish with the callbacks they were given at first. The unknown
    // bundle is not tried again.
    EXPECT_EQ(told, "slot:true urgent:true ");
    EXPECT_GT(progress, 0.9f);
    EXPECT_EQ(OnTheDevice(), "urgent slot");
}

TEST_F(BundlesTest, WhatIsDamagedOnTheDeviceComesAgain) {
    StartAndWait();
    EXPECT_EQ(Seen(Addressables().GetViewAsset("Reels")), "Reels");
    // Each file keeps its length and loses its content, so a comparison of sizes would not notice
    // the damage.
    for (auto& file : fs::directory_iterator(cache / "lumaveil/bundles"))
        Pack::WriteFile(file.path(), std::string(file.file_size(), ' '));

    StartAndWait();
    EXPECT_EQ(Seen(Addressables().GetViewAsset("Reels")), "Reels");
    auto cherry = Addressables().LoadAssetAsync<Sprite>("testcherry");
    Frames();
    EXPECT_TRUE(cherry.HasValue());
    EXPECT_EQ(log.Count(Log::Level::Error), 0) << log.Text();
}

TEST_F(BundlesTest, ADiskThatTakesNothingCostsTheCacheAlone) {
    // A plain file where a folder should be makes each attempt to create or write something below
    // it fail.
    for (fs::path folder : {cache / "lumaveil", fs::path(Settings::Folder()) / "pictures"}) {
        fs::remove_all(folder);
        Pack::WriteFile(folder, "a file in its place");
    }
    Serve("a/cherry.png", picture);
    StartAndWait();
    EXPECT_EQ(Seen(Addressables().GetViewAsset("Reels")), "Reels");
    EXPECT_TRUE(Addressables().LoadAsset<Sprite>("testcherry"));
    EXPECT_TRUE(HasPicture("/a/cherry.png"));
    EXPECT_EQ(log.Count(Log::Level::Error), 0) << log.Text();
    StartAndWait();
    // What the first run showed was held in memory alone, so after the restart nothing counts as
    // downloaded.
    EXPECT_EQ(OnTheDevice(), "");
}

TEST_F(BundlesTest, TheServersThemeReplacesTheUsualTemplate) {
    StartAndWait();
    std::weak_ptr<Template> usual;
    // The weak pointer lets the test watch the template without keeping it alive. While it has not
    // expired, the app itself is holding the template; once the theme has arrived, it must let go.
    Addressables().GetViewAsset("StoreButton").Then(app->owner, [&](auto& loaded) { usual = loaded; });
    Frames();
    EXPECT_FALSE(usual.expired()) << "it stays loaded";
    EXPECT_EQ(app->server.asked, "");

    // Each login without an answer so far sends the request again, so logging in, out and in asks
    // twice.
    for (auto state : {LoginState::LoggedIn, LoginState::NotLoggedIn, LoginState::LoggedIn})
        app->connection.LoginState.Set(state), Frames(2);
    EXPECT_EQ(app->server.asked, "GET_FEATURES_THEMESGET_FEATURES_THEMES") << "the first answer was lost";
    FeaturesThemesResponse themes;
    // The two keys differ only in case, and the checks below expect snow to win. No bundle has the
    // theme rain, so asking for it by name gives the snow button too.
    themes.Data["store"] = "snow";
    themes.Data["Store"] = "rain";
    app->server.themes.OnNext(themes);
    EXPECT_TRUE(app->services.Resolve<IThemesManager>().Initialized().Value());
    EXPECT_TRUE(usual.expired());
    EXPECT_EQ(Seen(Addressables().GetViewAsset("StoreButton")), "snowStoreButton");
    EXPECT_EQ(Seen(Addressables().GetViewAsset("StoreButton", "rain")), "snowStoreButton");
    EXPECT_EQ(Seen(Addressables().GetScreenAsset("StoreScreen")), "StoreScreen") << "the theme has none of its own";
}

TEST_F(BundlesTest, WhatIsNotUsedExpiresAfterItsDays) {
    // The clock jumps while the old run stands still, with no frame in between, so what expires is
    // found by the next start.
    auto daysPass = [this](double days) {
        time->Advance(days * 86'400);
        StartAndWait();
    };
    Serve("a/cherry.png", picture);
    const std::string file = PictureFiles::GetAssetPath("a/cherry.png");
    StartAndWait();
    for (auto name : {"Reels", "StoreButton"})
        Seen(Addressables().GetViewAsset(name));
    EXPECT_TRUE(HasPicture("/a/cherry.png") && HasPicture("/a/cherry.png"));

    daysPass(9.9);
    EXPECT_TRUE(Files::Exists(file));
    // 29.9 days have passed since the picture and the bundles were used. That is beyond the 10
    // days for pictures and just short of the 30 for bundles, so the picture goes and both bundles
    // stay.
    daysPass(20);
    EXPECT_FALSE(Files::Exists(file));
    EXPECT_EQ(OnTheDevice(), "shop slot");
    // This use renews shop at day 29.9. After another 0.1 day, and the frames run in between, slot
    // has passed its 30 days and shop has not.
    Seen(Addressables().GetScreenAsset("StoreScreen"));
    daysPass(0.1);
    EXPECT_EQ(OnTheDevice(), "shop") << "its button has expired, but its screen is in use";

    const std::string other = Settings::Folder() + "/precious";
    Pack::WriteFile(other, "?");
    // The first record is not valid JSON, and the second names a file outside the pictures folder
    // as if it had expired. The app must start with either and leave that file alone.
    for (std::string record : {std::string("{broken"), fmt::format(R"({{"{}": {{"Type": 0}}}})", other)}) {
        Settings::Plain().SetText("AssetUsageRepoSaveKey", record);
        StartAndWait();
    }
    EXPECT_TRUE(fs::remove(other)) << "only pictures are deleted";
}

TEST_F(BundlesTest, APictureIsFetchedOnceAndAgainWhenItIsDamaged) {
    Serve("a/cherry.png?v=2", picture);
    Serve("a/page.png", "<html>Sorry</html>");
    Serve("a/.hidden", picture);
    StartAndWait();
    const std::string url = peer.Address("/a/cherry.png?v=2"), file = PictureFiles::GetAssetPath(url);
    fs::remove_all(fs::path(file).parent_path()); // of tests before this one
    std::string told;
    std::vector<Ref<Image>> images;
    // Three requests share one address, one gets a web page instead of a picture, and one has no
    // address. The third image is destroyed while its request is under way, yet its callback still
    // reports success.
    for (const std::string& address : {url, url, url, peer.Address("/a/page.png"), std::string()}) {
        SceneObject& object = SceneObject::Create("Picture");
        object.SetRect({.sizeDelta = {200, 100}});
        Images().LoadImage(address, images.emplace_back(&object.Add<Image>()),
                           [&](auto& loaded) { told += loaded == url ? "+" : "-"; });
    }
    images[2]->Object().DestroyNow();
    Frames();
    // The order of the answers is not fixed. A plus sorts before a minus, so three successes and
    // two failures always read "+++--".
    std::sort(told.begin(), told.end());
    EXPECT_EQ(told, "+++--");
    // The picture is square, so in a space of 200 by 100 it shrinks to 100 by 100 and keeps its
    // shape.
    EXPECT_EQ(images[1]->Object().Size(), (Vec2{100, 100}));
    EXPECT_FALSE(images[3]->GetSprite());
    EXPECT_FALSE(Files::Exists(PictureFiles::GetAssetPath("page.png")));
    EXPECT_TRUE(HasPicture("/a/.hidden"));
    // One file is left, the cherry. The hidden name could be shown but was not kept on disk, and
    // neither was the web page.
    EXPECT_EQ(std::distance(fs::directory_iterator(fs::path(file).parent_path()), {}), 1);

    Pack::WriteFile(file, "half a picture");
    told.clear();
    // Without an image to fill, the call reports success before any frame runs and does not look
    // at the content. The damage shows when HasPicture needs the pixels, and then the picture is
    // fetched again.
    Images().LoadImage(url, {}, [&](auto& loaded) { told = loaded; });
    EXPECT_EQ(told, url) << "it is here, and nobody looks at it yet";
    EXPECT_TRUE(HasPicture("/a/cherry.png?v=2"));
    Refuse("a/cherry.png?v=2");
    StartAndWait();
    EXPECT_TRUE(HasPicture("/a/cherry.png?v=2", true)) << "from the device";
    // The first removal deletes the file, and the second finds nothing to delete. The server
    // refuses by now, so the picture in the last check can come from memory alone, where the load
    // before it was told to keep it.
    EXPECT_TRUE(Images().RemoveAsset(url));
    EXPECT_FALSE(Images().RemoveAsset(url));
    EXPECT_TRUE(HasPicture("/a/cherry.png?v=2")) << "from memory";
}

TEST_F(BundlesTest, TheSimpleLoadersKeepPicturesAndNoErrorPages) {
    Device::SetNetworkReachable(true);
    Serve("a/cherry.png", picture);
    Serve("a/page.png", "<html>Sorry</html>");
    StartAndWait();
    auto& image = SceneObject::Create("Picture").Add<Image>();
    LoadImage::loadSpriteToObject(peer.Address("/a/page.png"), image.Object());
    // The page is still loading, so this call is dropped: the status stays that of the page, and
    // the image gets no sprite until the same call is made again below.
    LoadImage::loadSpriteToObject(peer.Address("/a/cherry.png"), image.Object()); // one at a time
    Frames();
    EXPECT_EQ(LoadImage::LoadingSuccessful(), LoadImage::Status::Failed);
    EXPECT_FALSE(image.GetSprite() || Files::Exists(PictureFiles::GetAssetPath("page.png")));
    LoadImage::loadSpriteToObject(peer.Address("/a/cherry.png"), image.Object());
    Frames();
    ASSERT_TRUE(image.GetSprite());

    ImageLoader users;
    // The old sprite measures 50 by 80, and the square picture that replaces it is fitted inside
    // as 50 by 50.
    image.GetSprite()->size = {50, 80};
    StartRoutine(app->owner, users.GetUserImage(peer.Address("/a/cherry.png"), nullptr, &image));
    Frames();
    EXPECT_EQ(image.GetSprite()->size, (Vec2{50, 50})) << "it fits where the old one was";
    Refuse("a/cherry.png");
    Asset<Sprite> kept;
    LoadImage::ReturnSprite(peer.Address("/a/cherry.png"), [&](Asset<Sprite> sprite) { kept = sprite; });
    // No frame has run since the request, and the server refuses, so the sprite was handed over
    // within the call from what had been kept.
    EXPECT_TRUE(kept);
    // The override holds for the whole process, so it is lifted for the tests that follow.
    Device::SetNetworkReachable(std::nullopt);
}
