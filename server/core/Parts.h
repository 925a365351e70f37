// Where features have a say in something that is not their own: a login, a spin, a purchase. The owner of that names
// the kind of part, and each feature adds one in its source file:
//
//     const LoginPart chests{TellChests};
//     const SpinPart missions{CountSpin, SpinPart::Late};
//
// Parts run by their order, and those of one order by the names of their source files.
#pragma once

#include <algorithm>
#include <string_view>
#include <tuple>
#include <vector>

namespace Server {

template <class Kind, class... Arguments>
class Part {
public:
    using Handler = void (*)(Arguments...);
    enum Order { Early, Usual, Late };

    explicit Part(Handler handler, Order order = Usual, std::string_view file = __builtin_FILE()) {
        const Entry entry{handler, order, file};
        All().insert(std::upper_bound(All().begin(), All().end(), entry), entry);
    }
    static void RunAll(Arguments... arguments) {
        for (const Entry& entry : All())
            entry.handler(arguments...);
    }

private:
    struct Entry {
        Handler handler;
        Order order;
        std::string_view file;
        bool operator<(const Entry& other) const { return std::tie(order, file) < std::tie(other.order, other.file); }
    };
    static std::vector<Entry>& All() {
        static std::vector<Entry> entries;
        return entries;
    }
};

}
