/*
 * Walks two XML trees side by side, the one that was read and the one made from what was taken of
 * it, and logs warnings for texts that were lost or changed their meaning. Elements are paired by
 * place while both lists match, and otherwise by a key made of the element's name and what
 * identifies it. Channels are then looked up in a map that is filled before the walk, as they can
 * move between sections. Texts are compared by meaning, and words that earlier messages already
 * quote aren't told again.
 */
#include "exchange/xml/untaken_words.h"

#include <algorithm>
#include <unordered_map>

#include "framework/base/can_id.h"
#include "framework/base/characters.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/base/written_number.h"
#include "framework/serial/xml/dom.h"
#include "gauges/types/gauge_types.h"
#include "setup/model/rate_code.h"
#include "setup/sensors/sensor_value_names.h"

using quor::DomElement;
using quor::String;
using quor::translate;

namespace {

/// The attributes or elements by which those in a list are told apart. Others are by their places.
struct Identity {
    std::string_view element;
    std::string_view word;
};
constexpr Identity identities[] = {
    {"can_port", "port"}, {"signal", "name"},      {"channel", "name"}, {"page", "id"},
    {"input", "number"},  {"graphic", "filename"}, {"preset", "name"},  {"group", "name"},
    {"rule", "name"},     {"led", "id"},           {"event", "name"},   {"gauge", "name"},
};

/// What isn't meant to be edited, or stands in other words too.
constexpr std::string_view unreadable[] = {"stored", "data", "rule_details", "breakpoints_info", "rehearsed"};
constexpr std::string_view unreadableAttributes[] = {"OriginalFilename", "XMLFilename", "outline", "kind"};

template <size_t count>
bool isAmong(const std::string_view (&names)[count], std::string_view name) {
    return std::ranges::find(names, name) != std::end(names);
}

bool holdsElements(const DomElement& element) {
    return std::ranges::any_of(element.children(), [](const auto& node) { return node->asElement(); });
}

// An element with child elements gives no text, so the white space between them is never compared.
std::string textOf(const DomElement& element) {
    std::string text;
    if (holdsElements(element)) return text;
    for (const auto& node : element.children()) {
        if (node->asText()) text += node->asText()->text;
        if (node->asCDATA()) text += node->asCDATA()->text;
    }
    return text;
}

/// The program names events after the channel that raises them.
bool isMadeOfSource(const DomElement& name) {
    // Such a name neither identifies an event nor is it compared, because it changes with the
    // channel.
    const DomElement* const event = name.parent()->asElement();
    return event && event->name() == "event" && name.name() == "name" && textOf(name).starts_with("Event: ");
}

std::string identityOf(const DomElement& element) {
    const auto* const row = std::ranges::find(identities, element.name(), &Identity::element);
    if (row == std::end(identities)) return {};
    if (const auto value = element.attribute(row->word)) return std::string(*value);
    const DomElement* const child = element.findElement(row->word);
    return child && !isMadeOfSource(*child) ? textOf(*child) : std::string();
}

/// Of a gauge; 0 for no type.
uint16_t typeOf(const DomElement& gauge) {
    const std::string type(gauge.attribute("type").value_or(""));
    return quor::parseNumber<uint16_t>(type).value_or(gaugeTypeFromName(type));
}

/// The same for two elements that tell of one thing.
std::string keyOf(const DomElement& element) {
    // The line break keeps these keys apart from bare element names, which compare() uses in the
    // same map. A channel named Speed gives "channel", a line break and "Speed".
    std::string key = element.name() + '\n' + identityOf(element);
    if (element.name() == "gauge") key += '\n' + std::to_string(typeOf(element));
    return key;
}

// Elements outside the table match by name alone, as nothing else tells them apart.
bool tellOfSameThing(const DomElement* first, const DomElement* second) {
    return first->name() == second->name() &&
           (std::ranges::find(identities, first->name(), &Identity::element) == std::end(identities) ||
            keyOf(*first) == keyOf(*second));
}

using Elements = std::vector<const DomElement*>;

Elements readableChildren(const DomElement& parent) {
    Elements children;
    for (const auto& node : parent.children())
        if (const DomElement* const child = node->asElement(); child && !isAmong(unreadable, child->name()))
            children.push_back(child);
    return children;
}

/// Whether a word tells where a group is, and only its members were moved.
bool followsMembers(const DomElement& word) {
    constexpr std::string_view outlineWords[] = {"left", "top", "width", "height"};
    const DomElement* const properties = word.parent()->asElement();
    const DomElement* const gauge = properties ? properties->parent()->asElement() : nullptr;
    const auto outline = gauge ? gauge->attribute("outline") : std::nullopt;
    if (!outline || !isAmong(outlineWords, word.name())) return false;
    // With left 10, top 20, width 300 and height 40 the text is "10 20 300 40". If it equals the
    // gauge's `outline`, the four words still are as they were noted there, so other values in the
    // made document aren't a loss.
    std::string words;
    for (const std::string_view name : outlineWords)
        if (const DomElement* const each = properties->findElement(name))
            words += (words.empty() ? "" : " ") + std::string(each->attribute("value").value_or(""));
    return words == *outline;
}

bool isNamedOnce(const DomElement& element) {
    return (element.name() == "channel" || element.name() == "signal") && element.attribute("name");
}

// ---- Texts

/// In small letters, without white space.
std::string plain(std::string_view text) {
    std::string letters;
    for (const char letter : text)
        if (!quor::isSpace(letter)) letters += quor::lowerAscii(letter);
    return letters;
}

// Expects a text from plain(). "true" is 1, and "false" and an empty text are 0, so that "true"
// equals "1". A text with a unit is no number here.
std::optional<double> numberOf(const std::string& text) {
    if (text == "true") return 1;
    if (text == "false" || text.empty()) return 0;
    // Whoever reads them stops at a unit, and can't know what 12,000 was meant to be.
    const auto written = quor::WrittenNumber::read(String(text));
    if (!written || written->isDoubtful || !written->rest.empty()) return std::nullopt;
    return quor::stringToDouble(written->digits);
}

/// Files of people hold many forms of a value, and the program writes one.
bool meansSame(std::string_view first, std::string_view second) {
    // `first` is the text that was read and `second` the made one; units, rates and comparison
    // signs are only recognized in this direction.
    if (first == second) return true;
    const std::string one = plain(first), other = plain(second);
    if (one == other) return true;
    // The check for a number is needed because two texts that are no numbers both give nullopt,
    // which would make any two words equal.
    if (const auto number = numberOf(one); number && number == numberOf(other)) return true;
    if (other.ends_with(':' + one)) return true; // a unit without its quantity
    const auto rate = quor::parseNumber<uint16_t>(other);
    // The bound comes before the cast to eight bits, which would turn 256 into 0.
    if (rate && *rate < rateCodeCount && one == plain(rateText(uint8_t(*rate)).toUtf8())) return true;
    const auto id = quor::parseCanIdText(String(one));
    if (id && id == quor::parseCanIdText(String(other))) return true;
    return std::ranges::any_of(comparisonOperators(), [&](const ComparisonOperatorInfo& info) {
        return (one == info.symbol && other == plain(info.fileName));
    });
}

/// Whether the program may leave it out.
bool isBlank(std::string_view text) {
    // Only asked for texts without a counterpart: "0", "false", "none", "off" and an empty text
    // may vanish without a warning.
    const std::string word = plain(text);
    return numberOf(word) == 0 || word == "none" || word == "off";
}

// ---- Places

size_t placeAmongNamesakes(const DomElement& element, size_t& count) {
    // The place counts from 1. `count` is added to and not reset, so it has to be 0 on entry.
    size_t place = 0;
    for (const auto& node : element.parent()->children()) {
        const DomElement* const other = node->asElement();
        if (!other || other->name() != element.name()) continue;
        ++count;
        if (other == &element) place = count;
    }
    return place;
}

String placeText(const DomElement& element) {
    const String identity = identityOf(element);
    const std::string& name = element.name();
    if (name == "page") return translate("Page %0").arg(identity);
    if (name == "can_port" && !identity.empty()) return translate("CAN port %0").arg(identity);
    if ((name == "led" || name == "input") && !identity.empty()) return String(name) + " " + identity;
    // Without an identity the place tells it: the third of five rules is "rule 3", and a sole one
    // just "rule". Gauges show their place even if they have a name.
    size_t count = 0;
    const size_t place = placeAmongNamesakes(element, count);
    if (name == "gauge")
        return translate("gauge %0 (%1)")
            .arg(place)
            .arg(String(std::string(element.attribute("type").value_or(""))));
    if (!identity.empty()) return "'" + identity + "'";
    return count > 1 ? String(name) + " " + quor::toString(place) : String(name);
}

/// Of the element, below the things that people know.
String pathTo(const DomElement& element) {
    String path = placeText(element);
    // The walk stops below the root element. Sections that stand only once and have no identity
    // are left out as well, so a channel's units can give "CAN port 1, 'Speed', units".
    for (const DomElement* above = element.parent()->asElement(); above && above->parent()->asElement();
         above = above->parent()->asElement()) {
        const bool isKnown = !identityOf(*above).empty() || above->name() == "gauge";
        // Each level needs a fresh `count`, since placeAmongNamesakes() adds to it. The comma in
        // the condition fills it before the test.
        size_t count = 0;
        if (isKnown || (placeAmongNamesakes(*above, count), count > 1))
            path = placeText(*above) + ", " + path;
    }
    return path;
}

// ---- The documents side by side

class WordComparison {
  public:
    // `messagesBefore` marks the end of the messages that were there already, so that tell()
    // doesn't take its own warnings for them. `made` has to outlive this object, as the map points
    // into it.
    WordComparison(const DomElement& made, TransferLog& messages)
        : messages(messages), messagesBefore(messages.size()) {
        noteChannels(made);
    }

    void compare(const DomElement& read, const DomElement& made) {
        // Only the attributes of `read` are visited: what `made` has in addition isn't told.
        for (const quor::DomAttribute& attribute : read.attributes())
            if (!isAmong(unreadableAttributes, attribute.name))
                compareTexts(read, attribute.name, attribute.value, made.attribute(attribute.name));
        if (!holdsElements(read)) return compareTexts(read, {}, textOf(read), textOf(made));

        const Elements ofRead = readableChildren(read), ofMade = readableChildren(made);
        if (std::ranges::equal(ofRead, ofMade, tellOfSameThing)) { // as nearly always
            for (size_t index = 0; index < ofRead.size(); ++index) compare(*ofRead[index], *ofMade[index]);
            return;
        }
        std::unordered_map<std::string, Elements> others;
        for (const DomElement* const child : ofMade) {
            // Each child is listed twice, by its full key and by its bare name, so that an element
            // without an identity still finds a partner by place.
            others[keyOf(*child)].push_back(child);
            others[child->name()].push_back(child); // for those of which nobody has said which they are
        }
        std::unordered_map<std::string, size_t> counts;
        for (const DomElement* const child : ofRead) {
            const bool isKnown = child->name() == "gauge" || !identityOf(*child).empty();
            const std::string key = isKnown ? keyOf(*child) : child->name();
            const Elements& twins = others[key];
            // Counts how often the key has come up so far: the second rule without a name is
            // compared with the second rule of `made`, whatever that one is called.
            const size_t place = counts[key]++;
            if (place > 0 && isNamedOnce(*child)) continue; // whoever read it has told that
            if (const DomElement* const channel = findChannel(*child))
                compareChannels(*child, *channel);
            else if (place < twins.size())
                compare(*child, *twins[place]);
            else if (child->name() != "can_port") // whoever read it has told that, too
                tellMissing(*child);
        }
    }

  private:
    /// They may stand in other sections than before.
    void noteChannels(const DomElement& parent) {
        for (const auto& node : parent.children()) {
            const DomElement* const child = node->asElement();
            if (!child) continue;
            if (const auto name = child->attribute("name"); name && child->name() == "channel")
                channels.try_emplace(std::string(*name), child);
            else if (child->name() == "can_ports" || child->name() == "can_port" ||
                     child->name() == "channels")
                noteChannels(*child);
        }
    }

    /// One that needs no conversion any more has the name that the converted one had.
    const DomElement* findChannel(const DomElement& read) const {
        const auto name = read.attribute("name");
        if (!name || read.name() != "channel") return nullptr;
        // The channel's own name goes first. If "Temp F" names "Temp" as its `units_channel`,
        // "Temp" is taken only if `made` has no "Temp F".
        auto found = channels.find(std::string(*name));
        if (const DomElement* const converted = read.findElement("units_channel");
            converted && found == channels.end())
            found = channels.find(textOf(*converted));
        return found == channels.end() ? nullptr : found->second;
    }

    void compareChannels(const DomElement& read, const DomElement& made) {
        const DomElement* const units = read.findElement("units");
        // A conversion that is gone leaves only its units to compare, as the elements that
        // described it have no counterpart. Without that, a channel found under another name isn't
        // compared at all.
        const bool wasConversion = read.findElement("converts") && !made.findElement("converts");
        if (!wasConversion && read.attribute("name") == made.attribute("name")) return compare(read, made);
        const DomElement* const unitsNow = made.findElement("units");
        if (wasConversion && units && unitsNow) compare(*units, *unitsNow);
    }

    void compareTexts(const DomElement& element, const std::string& attribute, std::string_view read,
                      std::optional<std::string_view> made) {
        // A text with a counterpart is compared by meaning, and one without is fine if it is
        // blank, so a lost "0" gives no warning.
        const bool isFine = made ? meansSame(read, *made) || followsMembers(element) : isBlank(read);
        if (isFine || isMadeOfSource(element)) return;
        String place = pathTo(element);
        if (!attribute.empty() && attribute != "value") place += ", " + String(attribute);
        tell(place, std::string(read), made ? std::string(*made) : std::string());
    }

    void tellMissing(const DomElement& element) {
        if (element.name() == "gauge" && typeOf(element) == 0) return; // whoever read it has told that
        // A named thing is told once by its name, without its contents. Only a nameless one is
        // taken apart, down to the single texts.
        if (const auto name = element.attribute("name")) return tell(pathTo(element), std::string(*name), {});
        if (const std::string identity = identityOf(element); !identity.empty())
            return tell(pathTo(element), identity, {});
        for (const quor::DomAttribute& attribute : element.attributes())
            compareTexts(element, attribute.name, attribute.value, {});
        if (!holdsElements(element)) return compareTexts(element, {}, textOf(element), {});
        for (const auto& node : element.children())
            if (const DomElement* const child = node->asElement();
                child && !isAmong(unreadable, child->name()))
                tellMissing(*child);
    }

    void tell(const String& place, const String& read, const String& made) {
        const auto quotes = [&](const TransferMessage& message) {
            return message.text.Contains("'" + read + "'") || message.text.Contains("\"" + read + "\"");
        };
        // Only the messages from before the comparison are searched for the word in quotes. The
        // range stays valid because this class only appends.
        if (std::any_of(messages.begin(), messages.begin() + messagesBefore, quotes)) return;
        const String text = made.empty()
                                ? translate("%0: \"%1\" isn't taken.").arg(place).arg(read)
                                : translate("%0: \"%1\" has become \"%2\".").arg(place).arg(read).arg(made);
        messages.push_back({quor::logging::Level::Warning, text});
    }

    TransferLog& messages;
    const size_t messagesBefore;
    std::unordered_map<std::string, const DomElement*> channels;
};

} // namespace

// Call this once the messages about reading `read` are in the log, as tell() can only leave out
// words that are quoted there.
void tellUntakenWords(const DomElement& read, const DomElement& made, TransferLog& messages) {
    WordComparison(made, messages).compare(read, made);
}
