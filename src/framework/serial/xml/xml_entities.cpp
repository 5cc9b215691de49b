/*
 * Translates between characters and references such as "&lt;" or "&#x2013;". One table of names is
 * sorted twice at compile time, by name for reading and by character for writing, and both
 * directions use a binary search. Reading goes through `appendReferenced`, which resolves one
 * reference at a time and leaves an unreadable one as plain text instead of failing. Writing
 * prefers a name and falls back to a hexadecimal number, which `readReference` accepts as well.
 */
#include "framework/serial/xml/xml_entities.h"

#include <algorithm>
#include <array>
#include <charconv>

#include "framework/base/text_encoding.h"

namespace quor {

namespace {

struct Entity {
    std::string_view name;
    char32_t character;
};

// The order is free, since sorted copies are made below. Names and characters must each stay
// unique, or the searches would pick one of the duplicates. "nbsp" stands for 32, the ordinary
// space, so a "&nbsp;" is read as a plain space, and U+00A0 is written as a number.
constexpr Entity entities[] = {
    {"quot", 34},     {"dollar", 36},   {"amp", 38},      {"apos", 39},      {"lt", 60},
    {"gt", 62},       {"nbsp", 32},     {"iexcl", 161},   {"cent", 162},     {"pound", 163},
    {"curren", 164},  {"yen", 165},     {"brvbar", 166},  {"sect", 167},     {"uml", 168},
    {"copy", 169},    {"ordf", 170},    {"laquo", 171},   {"not", 172},      {"shy", 173},
    {"reg", 174},     {"macr", 175},    {"deg", 176},     {"plusmn", 177},   {"sup2", 178},
    {"sup3", 179},    {"acute", 180},   {"micro", 181},   {"para", 182},     {"middot", 183},
    {"cedil", 184},   {"sup1", 185},    {"ordm", 186},    {"raquo", 187},    {"frac14", 188},
    {"frac12", 189},  {"frac34", 190},  {"iquest", 191},  {"Agrave", 192},   {"Aacute", 193},
    {"Acirc", 194},   {"Atilde", 195},  {"Auml", 196},    {"Aring", 197},    {"AElig", 198},
    {"Ccedil", 199},  {"Egrave", 200},  {"Eacute", 201},  {"Ecirc", 202},    {"Euml", 203},
    {"Igrave", 204},  {"Iacute", 205},  {"Icirc", 206},   {"Iuml", 207},     {"ETH", 208},
    {"Ntilde", 209},  {"Ograve", 210},  {"Oacute", 211},  {"Ocirc", 212},    {"Otilde", 213},
    {"Ouml", 214},    {"times", 215},   {"Oslash", 216},  {"Ugrave", 217},   {"Uacute", 218},
    {"Ucirc", 219},   {"Uuml", 220},    {"Yacute", 221},  {"THORN", 222},    {"szlig", 223},
    {"agrave", 224},  {"aacute", 225},  {"acirc", 226},   {"atilde", 227},   {"auml", 228},
    {"aring", 229},   {"aelig", 230},   {"ccedil", 231},  {"egrave", 232},   {"eacute", 233},
    {"ecirc", 234},   {"euml", 235},    {"igrave", 236},  {"iacute", 237},   {"icirc", 238},
    {"iuml", 239},    {"eth", 240},     {"ntilde", 241},  {"ograve", 242},   {"oacute", 243},
    {"ocirc", 244},   {"otilde", 245},  {"ouml", 246},    {"divide", 247},   {"oslash", 248},
    {"ugrave", 249},  {"uacute", 250},  {"ucirc", 251},   {"uuml", 252},     {"yacute", 253},
    {"thorn", 254},   {"yuml", 255},    {"OElig", 338},   {"oelig", 339},    {"Scaron", 352},
    {"scaron", 353},  {"Yuml", 376},    {"fnof", 402},    {"circ", 710},     {"tilde", 732},
    {"Alpha", 913},   {"Beta", 914},    {"Gamma", 915},   {"Delta", 916},    {"Epsilon", 917},
    {"Zeta", 918},    {"Eta", 919},     {"Theta", 920},   {"Iota", 921},     {"Kappa", 922},
    {"Lambda", 923},  {"Mu", 924},      {"Nu", 925},      {"Xi", 926},       {"Omicron", 927},
    {"Pi", 928},      {"Rho", 929},     {"Sigma", 931},   {"Tau", 932},      {"Upsilon", 933},
    {"Phi", 934},     {"Chi", 935},     {"Psi", 936},     {"Omega", 937},    {"alpha", 945},
    {"beta", 946},    {"gamma", 947},   {"delta", 948},   {"epsilon", 949},  {"zeta", 950},
    {"eta", 951},     {"theta", 952},   {"iota", 953},    {"kappa", 954},    {"lambda", 955},
    {"mu", 956},      {"nu", 957},      {"xi", 958},      {"omicron", 959},  {"pi", 960},
    {"rho", 961},     {"sigmaf", 962},  {"sigma", 963},   {"tau", 964},      {"upsilon", 965},
    {"phi", 966},     {"chi", 967},     {"psi", 968},     {"omega", 969},    {"thetasym", 977},
    {"upsih", 978},   {"piv", 982},     {"ensp", 8194},   {"emsp", 8195},    {"thinsp", 8201},
    {"zwnj", 8204},   {"zwj", 8205},    {"lrm", 8206},    {"rlm", 8207},     {"ndash", 8211},
    {"mdash", 8212},  {"lsquo", 8216},  {"rsquo", 8217},  {"sbquo", 8218},   {"ldquo", 8220},
    {"rdquo", 8221},  {"bdquo", 8222},  {"dagger", 8224}, {"Dagger", 8225},  {"bull", 8226},
    {"hellip", 8230}, {"permil", 8240}, {"prime", 8242},  {"Prime", 8243},   {"lsaquo", 8249},
    {"rsaquo", 8250}, {"oline", 8254},  {"frasl", 8260},  {"euro", 8364},    {"image", 8465},
    {"weierp", 8472}, {"real", 8476},   {"trade", 8482},  {"alefsym", 8501}, {"larr", 8592},
    {"uarr", 8593},   {"rarr", 8594},   {"darr", 8595},   {"harr", 8596},    {"crarr", 8629},
    {"lArr", 8656},   {"uArr", 8657},   {"rArr", 8658},   {"dArr", 8659},    {"hArr", 8660},
    {"forall", 8704}, {"part", 8706},   {"exist", 8707},  {"empty", 8709},   {"nabla", 8711},
    {"isin", 8712},   {"notin", 8713},  {"ni", 8715},     {"prod", 8719},    {"sum", 8721},
    {"minus", 8722},  {"lowast", 8727}, {"radic", 8730},  {"prop", 8733},    {"infin", 8734},
    {"ang", 8736},    {"and", 8743},    {"or", 8744},     {"cap", 8745},     {"cup", 8746},
    {"int", 8747},    {"there4", 8756}, {"sim", 8764},    {"cong", 8773},    {"asymp", 8776},
    {"ne", 8800},     {"equiv", 8801},  {"le", 8804},     {"ge", 8805},      {"sub", 8834},
    {"sup", 8835},    {"nsub", 8836},   {"sube", 8838},   {"supe", 8839},    {"oplus", 8853},
    {"otimes", 8855}, {"perp", 8869},   {"sdot", 8901},   {"lceil", 8968},   {"rceil", 8969},
    {"lfloor", 8970}, {"rfloor", 8971}, {"lang", 9001},   {"rang", 9002},    {"loz", 9674},
    {"spades", 9824}, {"clubs", 9827},  {"hearts", 9829}, {"diams", 9830},
};

// Only older documents contain these names. They are read, but never written.
constexpr Entity lineEntities[] = {{"cr", '\r'}, {"lf", '\n'}, {"tab", '\t'}};

// Returns a copy of the table sorted by one member. It is constexpr, so the results below are
// constants and need no setup at run time.
template <class Key>
constexpr auto entitiesBy(Key key) {
    std::array<Entity, std::size(entities)> sorted;
    std::ranges::copy(entities, sorted.begin());
    std::ranges::sort(sorted, {}, key);
    return sorted;
}

// Names are compared byte by byte, so case matters: "Alpha" and "alpha" are different characters.
constexpr auto byName = entitiesBy(&Entity::name);
constexpr auto byCharacter = entitiesBy(&Entity::character);

// The whole of `digits` must be a number: "12a", an empty text, a sign or a value too large for
// `unsigned` yields nothing. Numbers beyond Unicode pass here and are refused in
// `appendReferenced`.
std::optional<char32_t> parseNumber(std::string_view digits, int base) {
    unsigned number = 0;
    const char* const end = digits.data() + digits.size();
    const auto [stop, error] = std::from_chars(digits.data(), end, number, base);
    if (error != std::errc() || stop != end) return std::nullopt;
    return number;
}

// `length` counts the bytes from "&" to ";". An unknown name has a length but no character; a text
// without a reference has neither.
struct Reference {
    std::optional<char32_t> character;
    size_t length = 0;
};

// Reads the reference at the beginning of the text. Returns an empty object if there is none.
Reference readReference(std::string_view text) {
    // A second "&" before the ";" means that the first one is a bare ampersand: in "a & b &lt;",
    // only the last one begins a reference.
    const size_t end = text.find_first_of("&;", 1);
    if (!text.starts_with('&') || end == std::string_view::npos || text[end] == '&') return {};
    const std::string_view name = text.substr(1, end - 1);
    const size_t length = end + 1;
    // Only a small "x" marks a hexadecimal number. With "#X41", the decimal branch gets "X41" and
    // finds no number.
    if (name.starts_with("#x")) return {parseNumber(name.substr(2), 16), length};
    if (name.starts_with('#')) return {parseNumber(name.substr(1), 10), length};
    return {entityCharacter(name), length};
}

bool isLeadSurrogate(char32_t code) {
    return code >= 0xD800 && code < 0xDC00;
}

bool isTrailSurrogate(char32_t code) {
    return code >= 0xDC00 && code < 0xE000;
}

} // namespace

std::optional<char32_t> entityCharacter(std::string_view name) {
    const auto found = std::ranges::lower_bound(byName, name, {}, &Entity::name);
    // `lower_bound` returns the first name that isn't less, which may be a different one, so
    // equality has to be tested.
    if (found != byName.end() && found->name == name) return found->character;
    const auto line = std::ranges::find(lineEntities, name, &Entity::name);
    if (line != std::end(lineEntities)) return line->character;
    return std::nullopt;
}

// Returns an empty name if the character has none. Names from `lineEntities` are never returned,
// as the search covers only the main table.
std::string_view entityName(char32_t character) {
    const auto found = std::ranges::lower_bound(byCharacter, character, {}, &Entity::character);
    return found != byCharacter.end() && found->character == character ? found->name : std::string_view();
}

// The text must begin with "&"; both callers see to that. Returns how many bytes were used, which
// is at least 1, so that callers can loop until the text is empty.
size_t appendReferenced(std::string& target, std::string_view text) {
    Reference reference = readReference(text);
    // 0x110000 is one past the last Unicode character, so a missing character and a number that is
    // too large fail the same test below.
    char32_t code = reference.character.value_or(0x110000);
    if (isLeadSurrogate(code)) { // older documents write a character beyond U+FFFF as two references
        const Reference second = readReference(text.substr(reference.length));
        if (second.character && isTrailSurrogate(*second.character)) {
            // Each half carries ten bits. For 0xD83D and 0xDE00, this is 0x10000 + 0xF400 + 0x200
            // = 0x1F600.
            code = 0x10000 + ((code - 0xD800) << 10) + (*second.character - 0xDC00);
            reference.length += second.length;
        }
    }
    // Half of a pair is no character by itself. Only the "&" is used up, and the caller goes on
    // behind it, so "&foo;" comes out unchanged.
    if (code >= 0x110000 || isLeadSurrogate(code) || isTrailSurrogate(code)) {
        target += '&';
        return 1;
    }
    appendUtf8(target, code);
    return reference.length;
}

void appendNumericReference(std::string& target, char32_t character) {
    target.append("&#x").append(formatInteger(static_cast<unsigned>(character), 0, 16).toUtf8()).append(";");
}

// Tabs and line breaks stay as they are, unlike in the XML writer, which turns them into
// references.
bool needsEntityEscape(char32_t character) {
    if (character < 32) return character != '\t' && character != '\n' && character != '\r';
    return character > 127 || std::u32string_view(U"\"&'<>").find(character) != std::u32string_view::npos;
}

String escapeEntities(const String& text, std::wstring_view keep) {
    std::wstring escaped;
    escaped.reserve(text.length());
    for (const wchar_t character : text.ToStdWstring()) {
        // Where wchar_t has 16 bits, the halves of a pair are handled one by one. They have no
        // names, so each becomes a number, and `appendReferenced` joins them when reading.
        const auto code = static_cast<char32_t>(character);
        if (!needsEntityEscape(code) || keep.find(character) != std::wstring_view::npos) {
            escaped += character;
            continue;
        }
        std::string reference;
        // 233 has a name and becomes "&eacute;"; 256 has none and becomes "&#x100;".
        if (const std::string_view name = entityName(code); !name.empty())
            reference.append("&").append(name).append(";");
        else
            appendNumericReference(reference, code);
        // References are pure ASCII, so each char can be widened by itself.
        escaped.append(reference.begin(), reference.end());
    }
    return escaped;
}

String unescapeEntities(const String& text) {
    const std::string utf8 = text.toUtf8();
    std::string_view rest = utf8;
    std::string resolved;
    resolved.reserve(utf8.size());
    while (!rest.empty()) {
        // Without another "&", `find` returns npos, and the minimum takes all that is left.
        const size_t plain = std::min(rest.find('&'), rest.size());
        resolved += rest.substr(0, plain);
        rest.remove_prefix(plain);
        // What has been resolved isn't read again, so "&amp;lt;" becomes "&lt;" and not "<". White
        // space is left alone, unlike in `XmlCodec::unescape`.
        if (!rest.empty()) rest.remove_prefix(appendReferenced(resolved, rest));
    }
    return resolved;
}

} // namespace quor
