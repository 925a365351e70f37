/*
 * Splits tagged text into plain text and runs that say how each stretch looks. The reader copies
 * text up to each "<", then tries what follows as a tag: a known one changes the open state,
 * anything else is written out as text. Each write takes a snapshot of that state and starts a new
 * run only if the look differs from the last. At the end, invalid UTF-8 is replaced byte for byte,
 * so the runs' offsets still fit.
 */
#include "runtime/text/TextTags.h"

#include "runtime/text/TextStyle.h"

#include <algorithm>
#include <charconv>
#include <glib.h>

namespace Runtime {
namespace {

// Changes ASCII capitals only, so the bytes of longer UTF-8 characters pass through untouched.
char Lower(char c) {
    return c >= 'A' && c <= 'Z' ? char(c + 32) : c;
}

bool SameIgnoringCase(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, [](char x, char y) { return Lower(x) == Lower(y); });
}

std::string_view Trimmed(std::string_view text) {
    while (!text.empty() && text.front() == ' ')
        text.remove_prefix(1);
    while (!text.empty() && text.back() == ' ')
        text.remove_suffix(1);
    return text;
}

// The closing quote goes only if it matches the opening one; a value with just an opening quote is
// still usable.
std::string_view Unquoted(std::string_view text) {
    text = Trimmed(text);
    if (!text.empty() && (text.front() == '"' || text.front() == '\'')) {
        char quote = text.front();
        text.remove_prefix(1);
        if (!text.empty() && text.back() == quote) text.remove_suffix(1);
    }
    return text;
}

std::optional<TagLength> ParseLength(std::string_view text) {
    TagLength length;
    // from_chars accepts a minus but no plus, so the plus is skipped here.
    if (text.starts_with('+')) text.remove_prefix(1);
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), length.value);
    // from_chars also reads "inf" and "nan", which would spoil every size computed from them.
    if (error != std::errc() || !std::isfinite(length.value)) return std::nullopt;
    auto unit = Trimmed({end, std::size_t(text.data() + text.size() - end)});
    // Percent and em both end up as a factor of the text's size: "80%" becomes 0.8 relative, the
    // same as "0.8em".
    if (unit == "%") return TagLength{length.value / 100, true};
    if (SameIgnoringCase(unit, "em")) return TagLength{length.value, true};
    if (unit.empty() || SameIgnoringCase(unit, "px")) return length;
    return std::nullopt;
}

// Each kind of tag nests by itself, so tags that are closed in the wrong order still do what was meant.
struct OpenTags {
    // These are only on or off, so a depth is enough; the stacks below must also bring back the
    // outer value when a tag closes.
    int bold = 0, italic = 0, underline = 0, superscript = 0;
    std::vector<std::optional<Color>> colors;
    std::vector<std::optional<TagLength>> sizes, mspaces;
    std::vector<int> fonts, links;

    void Clear() {
        bold = italic = underline = superscript = 0;
        colors.clear(), sizes.clear(), mspaces.clear(), fonts.clear(), links.clear();
    }
};

class Reader {
public:
    // The open state is shared by all readers on a thread, so it is cleared here, and two readers
    // must not be in use on one thread at once.
    Reader(std::string_view source, TaggedText& result) : _source(source), _result(result) { _open.Clear(); }

    void Read() {
        while (!_source.empty()) {
            auto tag = _source.find('<');
            Write(_source.substr(0, tag));
            if (tag == std::string_view::npos) return;
            _source.remove_prefix(tag);
            auto end = TagEnd();
            // Passes on what stands between the brackets. If it is refused, only the "<" is
            // written and reading goes on right behind it, so in "<<b>x" the second bracket still
            // opens a tag.
            if (end != std::string_view::npos && Apply(_source.substr(1, end - 1))) {
                _source.remove_prefix(end + 1);
            } else {
                Write("<");
                _source.remove_prefix(1);
            }
        }
    }

private:
    // The closing bracket; one inside a quoted value does not count, and a second "<" means that this was none.
    std::size_t TagEnd() const {
        char quote = 0;
        for (std::size_t i = 1; i < _source.size(); ++i) {
            char c = _source[i];
            if (quote) {
                if (c == quote) quote = 0;
            } else if (c == '"' && _source[i - 1] == '=') {
                quote = c;
            } else if (c == '>') {
                return i;
            } else if (c == '<') {
                break;
            }
        }
        // If the quote never closes, the first ">" ends the tag after all, so one forgotten quote
        // doesn't turn the tag into text.
        return quote ? _source.find('>') : std::string_view::npos;
    }

    void Write(std::string_view text) {
        if (text.empty()) return;
        TextRun run;
        // Taken before the text is appended, so it is the offset of the run's first byte. Offsets
        // therefore rise from run to run, which RunAt needs for its search.
        run.begin = uint32_t(_result.text.size());
        run.bold = _open.bold > 0;
        run.italic = _open.italic > 0;
        run.underline = _open.underline > 0;
        run.superscript = _open.superscript > 0;
        if (!_open.colors.empty()) run.color = _open.colors.back();
        if (!_open.sizes.empty()) run.size = _open.sizes.back();
        if (!_open.mspaces.empty()) run.mspace = _open.mspaces.back();
        if (!_open.fonts.empty()) run.font = _open.fonts.back();
        if (!_open.links.empty()) run.link = _open.links.back();
        if (_result.runs.empty() || !_result.runs.back().HasSameLook(run)) _result.runs.push_back(run);
        _result.text += text;
    }

    template <class T>
    static void Push(std::vector<T>& stack, bool closing, T value) {
        if (!closing)
            stack.push_back(std::move(value));
        else if (!stack.empty())
            stack.pop_back();
    }
    // Stops at 0, so a stray closing tag can't cancel an opening tag that comes later.
    static void Count(int& depth, bool closing) { depth = std::max(0, depth + (closing ? -1 : 1)); }

    // A value that cannot be read changes nothing but still has its closing tag.
    template <class T>
    static std::optional<T> OrOuter(std::optional<T> value, const std::vector<std::optional<T>>& stack) {
        // Repeats the value around it, so that the closing tag has an entry to remove: in
        // "<color=red><color=oops>x</color>y" both x and y are red. With nothing around it, an
        // empty entry is pushed.
        return value || stack.empty() ? value : stack.back();
    }

    int Listed(std::vector<std::string>& list, std::string_view value) {
        // Adds an entry for each opening tag, even for a value already listed, so two neighbouring
        // links with the same value remain separate runs.
        list.emplace_back(value);
        return int(list.size()) - 1;
    }

    // Returns false for what is no known tag, which makes the caller keep it as text.
    bool Apply(std::string_view tag) {
        bool closing = tag.starts_with('/');
        if (closing) tag.remove_prefix(1);
        // The short form "<#f80>" goes on the same stack as color tags, so "</color>" closes it.
        if (!closing && tag.starts_with('#')) {
            auto color = ParseColor(Trimmed(tag));
            if (color) _open.colors.push_back(color);
            return color.has_value();
        }
        auto equals = tag.find('=');
        auto name = Trimmed(tag.substr(0, equals));
        auto value = equals == std::string_view::npos ? std::string_view() : Unquoted(tag.substr(equals + 1));
        auto is = [&](std::string_view known) { return SameIgnoringCase(name, known); };

        if (is("b"))
            Count(_open.bold, closing);
        else if (is("i"))
            Count(_open.italic, closing);
        else if (is("u"))
            Count(_open.underline, closing);
        else if (is("sup"))
            Count(_open.superscript, closing);
        else if (is("br") || is("br/"))
            Write("\n");
        else if (is("color"))
            Push(_open.colors, closing, OrOuter(ParseColor(value), _open.colors));
        else if (is("size"))
            Push(_open.sizes, closing, OrOuter(ParseLength(value), _open.sizes));
        else if (is("mspace"))
            Push(_open.mspaces, closing, OrOuter(ParseLength(value), _open.mspaces));
        else if (is("font"))
            Push(_open.fonts, closing, closing ? -1 : Listed(_result.fonts, value));
        else if (is("link"))
            Push(_open.links, closing, closing ? -1 : Listed(_result.links, value));
        else
            return false;
        return true;
    }

    std::string_view _source;
    TaggedText& _result;
    static inline thread_local OpenTags _open; // countdowns with tags change often: the memory stays
};

}

// Leaves out `begin`, since it serves to decide whether new text can join the run before it.
bool TextRun::HasSameLook(const TextRun& o) const {
    return bold == o.bold && italic == o.italic && underline == o.underline && superscript == o.superscript &&
           color == o.color && size == o.size && mspace == o.mspace && font == o.font && link == o.link;
}

const TextRun& TaggedText::RunAt(uint32_t byte) const {
    static const TextRun plain;
    if (runs.empty()) return plain;
    // Finds the first run that begins after the byte; the one before it holds the byte. With runs
    // at 0, 5 and 9, byte 5 finds the run at 9 and steps back to the one at 5.
    auto next = std::ranges::upper_bound(runs, byte, {}, &TextRun::begin);
    return next == runs.begin() ? runs.front() : *std::prev(next);
}

// The source must not point into the result, whose text is cleared first.
void ReadTags(std::string_view source, bool tags, TaggedText& result) {
    result.text.clear();
    result.runs.clear();
    result.fonts.clear();
    result.links.clear();
    if (tags && source.find('<') != std::string_view::npos) {
        Reader(source, result).Read();
    } else {
        result.text = source;
        // One default run from byte 0 covers the whole text.
        result.runs.emplace_back();
    }
    // Names come from other machines, and are not always whole.
    const char* broken = nullptr;
    auto* end = result.text.data() + result.text.size();
    // Each round resumes behind the byte just replaced. One byte becomes one "?", so the length
    // stays the same and no run has to move.
    for (auto* from = result.text.data(); !g_utf8_validate(from, end - from, &broken);
         from = const_cast<char*>(broken) + 1)
        *const_cast<char*>(broken) = '?';
}

}
