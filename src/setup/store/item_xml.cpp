/*
 * Turns a subtree of the store into XML and back. Writing walks down from an item: a value becomes
 * an attribute if valueText can give it as text, and otherwise a child element with Base64.
 * Reading parses the document first, then adds values and items to the target on the way down,
 * with readItem and readChild calling each other. The two directions mirror each other, so
 * valueText and writeText must agree on the form of each kind of value, and nameOf and numberOf on
 * the names.
 */
#include "setup/store/item_xml.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "framework/base/exception.h"
#include "framework/base/numbers.h"
#include "framework/base/shortest_text.h"
#include "framework/base/text_encoding.h"
#include "framework/serial/xml/dom.h"
#include "framework/serial/xml/xml_codec.h"
#include "framework/services/base64.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"
#include "setup/store/store_items.h"

namespace Velmora5 {

namespace {

constexpr std::string_view rootName = "velmora";
constexpr std::string_view valuePrefix = "v:"; // the prefix of elements that hold a value
constexpr std::string_view dataName = "v:data";

// ---- Names ----

std::string nameOf(IdFamily family, uint16_t number) {
    // An ID without a name still survives the round trip, as numberOf reads the underscore form
    // back.
    const std::string_view name = idName(family, number);
    return name.empty() ? "_" + std::to_string(number) : std::string(name);
}

/// Returns the number of a name or of a text like "_1234", or 0 for any other text.
uint16_t numberOf(IdFamily family, std::string_view name) {
    if (const std::optional<uint16_t> known = findId(family, name)) return *known;
    uint16_t number = 0;
    if (!name.starts_with('_')) return 0;
    // The whole rest must be a number that fits 16 bits: "_70000" is out of range and "_12a" stops
    // at the letter, so both give 0.
    const auto read = std::from_chars(name.data() + 1, name.data() + name.size(), number);
    return read.ec == std::errc() && read.ptr == name.data() + name.size() ? number : 0;
}

uint16_t requireVid(std::string_view name) {
    constexpr uint16_t firstVid = 1000, lastVid = 13999;
    // An unknown name gives 0 here, which the range check rejects together with the numbers
    // outside 1000 to 13999.
    const uint16_t vid = numberOf(IdFamily::VID, name);
    if (vid < firstVid || vid > lastVid)
        throw quor::Exception("Unrecognised value ID: " + quor::String(name));
    return vid;
}

// ---- Writing ----

/// True if XML can hold the character.
bool isXmlCharacter(wchar_t character) {
    // XML 1.0 allows only these three characters below the space, even when they are escaped.
    if (character < 0x20) return character == L'\t' || character == L'\n' || character == L'\r';
    return character != 0xFFFE && character != 0xFFFF;
}

/// True if the bytes end like a text. Some values with a text's VID hold other bytes, such as digests.
bool endsAsText(std::string_view content) {
    // Without a NUL the tail is empty, and then only an empty value passes. So "abc" with a NUL
    // passes, also with the byte 3 after it, but "abc" alone or with other bytes behind the NUL
    // doesn't.
    const std::string_view end = content.substr(std::min(content.find('\0'), content.size()));
    return content.empty() || end == std::string_view("\0", 1) || end == std::string_view("\0\3", 2);
}

/// True if a version has only zeros after its text.
bool isFilledUp(std::string_view content) {
    // A version needs no NUL: if the text fills the value, the search starts at the end and finds
    // nothing.
    const size_t end = std::min(content.find('\0'), content.size());
    return content.find_first_not_of('\0', end) == content.npos;
}

/// False if the text is too long for its value in UTF-8.
bool fitsAsUtf8(uint16_t vid, const std::string& text) {
    // The trial write goes to the root of a temporary session, so the item being exported isn't
    // touched.
    const Session scratch;
    return VM5_setUtf8(scratch.root(), vid, text.c_str()) == VM5_ERROR_NONE;
}

/// Returns a value as text if XML can hold it without any loss.
std::optional<std::string> plainText(const SetupItemAdaptor& item, uint16_t vid) {
    const StoredBytes bytes = item.getBytes(vid);
    const std::string_view content(bytes.data(), bytes.size());
    const bool isVersion = valueKind(vid) == ValueKind::Version;
    // This must be known before the text is taken, as an attribute would lose any other bytes
    // behind the NUL.
    if (!(isVersion ? isFilledUp(content) : endsAsText(content))) return std::nullopt;
    std::string text = isVersion ? *item.findRawString(vid) : item.getUtf8String(vid);
    if (!quor::isUtf8(text) || !std::ranges::all_of(quor::decodeUtf8(text), isXmlCharacter))
        return std::nullopt;
    constexpr size_t endOfUtf8 = 2; // a NUL and the encoding's mark
    // The text may need more room in UTF-8 than the value takes now. For "abc" with a NUL and the
    // mark, 3 + 2 doesn't exceed 5 and the trial is skipped. With the NUL alone, 5 exceeds 4 and
    // fitsAsUtf8 decides.
    const bool grows = !isVersion && !text.empty() && text.size() + endOfUtf8 > content.size();
    if (grows && !fitsAsUtf8(vid, text)) return std::nullopt;
    return text;
}

/// True if files contain the value as an integer.
bool isWrittenAsInteger(uint16_t vid) {
    constexpr uint16_t lastReal = 13499;
    // Values above 13499 count as integers whatever their kind. The reader asks this function too,
    // so both directions agree.
    return valueKind(vid) == ValueKind::Integer || vid > lastReal;
}

/// Returns a value as the text of an attribute, or nothing if it must be written as bytes.
std::optional<std::string> valueText(const SetupItemAdaptor& item, uint16_t vid) {
    if (isWrittenAsInteger(vid)) return std::to_string(item.getInteger(vid));
    switch (valueKind(vid)) {
        case ValueKind::Flag:
            return item.getBool(vid, false) ? "1" : "0";
        case ValueKind::Real:
            return quor::shortestText(item.getValueOr<double>(vid, 0));
        case ValueKind::Text:
        case ValueKind::Version:
            return plainText(item, vid);
        case ValueKind::Data:
            // Having no text makes writeItem fall back to appendBytes.
            return std::nullopt;
        default:
            // For an Unknown value, writeText takes nothing but empty text back.
            return "";
    }
}

// Writes a value as an element with Base64 in CDATA, the node type by which the reader tells bytes
// from text. VID_DATA has a name of its own because it is read back with insertData instead of
// setValue. An empty value gives an element without content.
void appendBytes(quor::DomElement& element, const SetupItemAdaptor& item, uint16_t vid) {
    const std::string name =
        vid == VID_DATA ? std::string(dataName) : std::string(valuePrefix) + nameOf(IdFamily::VID, vid);
    const StoredBytes bytes = item.getBytes(vid);
    quor::DomElement& value = element.appendElement(name);
    if (!bytes.empty()) value.appendCDATA(quor::base64Encode({bytes.data(), bytes.size()}));
}

void writeItem(quor::DomElement& element, const SetupItemAdaptor& item) {
    for (const uint16_t vid : item.getValueList()) {
        if (const std::optional<std::string> text = valueText(item, vid))
            element.setAttribute(nameOf(IdFamily::VID, vid), *text);
        else
            appendBytes(element, item, vid);
    }
    // Reading appends items in document order, so the items of one TID keep their order.
    for (const uint16_t tid : getTypeList(item.storeItem()))
        for (const SetupItemAdaptor child : item.childRange(tid))
            writeItem(element.appendElement(nameOf(IdFamily::TID, tid)), child);
}

// ---- Reading ----

template <typename Value>
Value converted(const std::optional<Value>& value) {
    // Turns a failed parse into an exception, so that text such as "abc" is never stored where a
    // number is needed.
    if (!value) throw quor::Exception("Type conversion error");
    return *value;
}

// Reverses valueText: the kind of the value picks the conversion, not the look of the text.
// Returns false if the write fails or if the kind, such as Data, can't come from text. readValue
// turns this into an exception.
bool writeText(SetupItemAdaptor& item, uint16_t vid, const quor::String& text) {
    if (isWrittenAsInteger(vid)) return item.setInteger(vid, converted(quor::stringToUInt64(text)));
    switch (valueKind(vid)) {
        case ValueKind::Flag:
            return item.setInteger(vid, converted(quor::stringToBool(text)));
        case ValueKind::Real:
            return item.insertValueT<double>(vid, converted(quor::stringToDouble(text)));
        case ValueKind::Text:
        case ValueKind::Version:
            return item.setString(vid, text);
        case ValueKind::Unknown:
            return text.empty() && item.setValue(vid, {});
        default:
            return false;
    }
}

void readValue(SetupItemAdaptor& item, std::string_view name, std::string_view text) {
    if (!writeText(item, requireVid(name), text)) throw quor::Exception("Type conversion error");
}

void readData(SetupItemAdaptor& item, const quor::DomElement& element) {
    std::string bytes;
    // No content means empty data, which is how appendBytes writes it.
    if (const quor::DomNode* content = element.firstChild()) {
        if (!content->asCDATA()) throw quor::Exception("Invalid data node (not CDATA)");
        bytes = quor::base64Decode(content->asCDATA()->text);
    }
    item.insertData(bytes);
}

/// Reads a value that is an element. The element holds the bytes in Base64, or the text.
void readValueElement(SetupItemAdaptor& item, const quor::DomElement& element) {
    const std::string_view name = std::string_view(element.name()).substr(valuePrefix.size());
    // CDATA means Base64, and a single text node is the value itself. Anything else, such as text
    // mixed with markup, is turned back into XML and taken as the text. An element without content
    // also ends up there.
    const quor::DomNode* content = element.firstChild();
    if (content && content->asCDATA())
        item.setValue(requireVid(name), quor::base64Decode(content->asCDATA()->text));
    else if (content && content->asText() && element.children().size() == 1)
        readValue(item, name, content->asText()->text);
    else
        readValue(item, name, quor::XmlCodec().writeChildren(element));
}

// Declared early because readItem and readChild call each other.
void readChild(SetupItemAdaptor& parent, const quor::DomElement& element);

void readItem(SetupItemAdaptor& item, const quor::DomElement& element) {
    for (const quor::DomAttribute& attribute : element.attributes())
        readValue(item, attribute.name, attribute.value);
    for (const auto& node : element.children()) {
        const quor::DomElement* child = node->asElement();
        // Skips nodes such as the whitespace that indents a file.
        if (!child) continue;
        // This test must come before the one for the prefix, which "v:data" also matches.
        if (child->name() == dataName)
            readData(item, *child);
        else if (child->name().starts_with(valuePrefix))
            readValueElement(item, *child);
        else
            readChild(item, *child);
    }
}

void readChild(SetupItemAdaptor& parent, const quor::DomElement& element) {
    const uint16_t tid = numberOf(IdFamily::TID, element.name());
    if (tid == 0) throw quor::Exception("Unrecognised type ID: " + quor::String(element.name()));
    SetupItemAdaptor child = parent.appendItem(tid);
    if (!child) throw quor::Exception("Failed to insert item.");
    readItem(child, element);
}

void readDocument(ItemHandle target, const quor::Dom& document) {
    SetupItemAdaptor item = target;
    for (const auto& node : document.root().children()) {
        const quor::DomElement* element = node->asElement();
        if (!element) continue;
        // The root element stands for the target itself, so its values and items go straight into
        // it. Any other element becomes a new item below the target.
        if (element->name() == rootName)
            readItem(item, *element);
        else
            readChild(item, *element);
    }
}

} // namespace

std::string storeItemToXml(ItemHandle item) {
    // An item with a TID of 0 is written as the root element, which readDocument merges into its
    // target instead of appending an item.
    const uint16_t tid = VM5_getTid(item, nullptr);
    quor::Dom document;
    writeItem(document.root().appendElement(tid ? nameOf(IdFamily::TID, tid) : std::string(rootName)), item);
    return quor::XmlCodec{.pretty = true, .useTabs = false, .indentStep = 2}.writeString(document);
}

void readItemXml(ItemHandle target, std::string_view utf8) {
    quor::Dom document;
    // Nothing is added to the target before the whole text has been parsed, so a syntax error
    // leaves it unchanged.
    const quor::XmlParseResult result = quor::XmlCodec().parseText(document, utf8);
    if (!result) throw quor::DomXmlException(result.line, result.column);
    readDocument(target, document);
}

void importXml(ItemHandle target, quor::Stream& stream) {
    quor::Dom document;
    quor::XmlCodec().readStream(document, stream);
    readDocument(target, document);
}

} // namespace Velmora5
