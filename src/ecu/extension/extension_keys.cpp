/*
 * Maps the keys of extension texts to the members of records. readRootKey() looks up a top-level
 * key in the table of EcuDefExtension, and the function found there reads the value with the
 * read() overload for the member's type. For a record, that overload goes through readRecord() to
 * the record's own table, so nested objects are handled by recursion. Values are written straight
 * into the extension, which may already hold records of earlier texts. To support another key, add
 * a row to a table; a new type of record needs its own Keys.
 */
#include "ecu/extension/extension_keys.h"

#include <algorithm>

#include "ecu/extension/ecu_def_extension.h"
#include "ecu/extension/extension_values.h"
#include "framework/base/text_encoding.h"
#include "framework/base/text_range.h"
#include "framework/base/translate.h"
#include "framework/serial/json/json_value.h"

namespace quorcom::edx {

namespace {

using quor::String;
using quor::parsers::Code;
using Json = quor::parsers::JsonSymbol;

// Ties a key to the function that reads its value. A plain function pointer suffices because the
// lambdas in the tables capture nothing, which also lets the tables be constexpr.
template <class Record>
struct Key {
    std::string_view name;
    void (*read)(ValueReader& reader, Record& record);
};

/// The keys of a class of records. They are those in `table`, and those of the class `Base` if there is one.
template <class Record>
struct Keys;

// Searches the record's own table first and then those of its bases, so an own key hides an
// inherited one. For a pin, "comment" isn't in the table of Pin and is found in that of Drawn. A
// key that no table has is skipped together with its value, without an error.
template <class Record>
void readKey(ValueReader& reader, std::string_view name, Record& record) {
    for (const Key<Record>& key : Keys<Record>::table)
        if (key.name == name) return key.read(reader, record);
    if constexpr (requires { typename Keys<Record>::Base; })
        readKey<typename Keys<Record>::Base>(reader, name, record);
    else
        reader.skip();
}

template <class Record>
void readRecord(ValueReader& reader, Record& record) {
    reader.readMembers([&](const std::string& name) { readKey(reader, name, record); });
}

template <class Value>
struct Word {
    std::string_view text; ///< in lower case
    Value value;
};

// Compares in lower case, so "Circle" matches "circle". Returns nothing for an unknown word and
// also if there is no text, so callers that must tell these apart have to check the reader.
template <class Value>
std::optional<Value> readWord(ValueReader& reader, std::initializer_list<Word<Value>> words) {
    const std::string text = quor::lower(reader.readText().value_or(""));
    const auto found = std::ranges::find(words, text, &Word<Value>::text);
    return found == words.end() ? std::nullopt : std::optional(found->value);
}

// Reports an unknown word, but not once the reader has stopped, which would add a second message
// to the first error. The value stays as it was in both cases.
template <class Value>
void readKnownWord(ValueReader& reader, Value& value, const char* message,
                   std::initializer_list<Word<Value>> words) {
    const auto known = readWord(reader, words);
    if (!known && !reader.hasStopped())
        reader.refuseValue(quor::translate(message).arg(String(reader.last().text)));
    value = known.value_or(value);
}

String badWildcardText(const String& character) {
    return quor::translate("Unexpected character after '$' (%0)").arg(character);
}

// Each `read` function reads a value of one type.

void read(ValueReader& reader, std::string& text) {
    // Without a text the old value stays, so a bad value doesn't erase what an earlier text has
    // set.
    text = reader.readText().value_or(text);
}

void read(ValueReader& reader, String& text) {
    if (const auto utf8 = reader.readText()) text = *utf8;
}

void read(ValueReader& reader, Expression& expression) {
    expression = reader.readExpression().value_or(expression);
}

void read(ValueReader& reader, double& number) {
    number = reader.readNumber();
}

void read(ValueReader& reader, int& number) {
    number = reader.readInteger();
}

void read(ValueReader& reader, bool& flag) {
    flag = reader.readFlag();
}

// A null clears the number, which lets a later text take a resource away from a pin. Any other
// value is read as an integer.
void read(ValueReader& reader, std::optional<int>& number) {
    number = reader.literal(Json::Null) ? std::nullopt : std::optional(reader.readInteger());
}

void read(ValueReader& reader, quor::ColourRgba& colour) {
    // An unknown colour leaves the old one without a message. In a list, the element is then a
    // default colour, so the colours after it keep their places.
    colour = quor::colourFromString(reader.readText().value_or("")).value_or(colour);
}

void read(ValueReader& reader, Shape& shape) {
    using enum Shape;
    // An unknown shape is ignored without a message, unlike an unknown wire pattern or pin
    // direction.
    shape = readWord<Shape>(reader,
                            {{"rect", Rect}, {"round_rect", RoundRect}, {"circle", Circle}, {"text", Text}})
                .value_or(shape);
}

void read(ValueReader& reader, WirePattern& pattern) {
    using enum WirePattern;
    readKnownWord(reader, pattern, "Unknown wire pattern %0",
                  {{"solid", Solid},
                   {"s", Solid},
                   {"diagonal", Diagonal},
                   {"d", Diagonal},
                   {"transverse", Transverse},
                   {"t", Transverse},
                   {"longitudinal", Longitudinal},
                   {"l", Longitudinal},
                   {"line", Line}});
}

void read(ValueReader& reader, PinDirection& direction) {
    using enum PinDirection;
    // Inferring a direction is left to Pin::inferDirection(), which runs once the whole pin has
    // been read.
    readKnownWord(reader, direction, "Unknown pin direction %0",
                  {{"i", Input}, {"o", Output}, {"io", InputAndOutput}});
}

void read(ValueReader& reader, std::optional<EcuDefExtension::Acquisition>& mode) {
    using enum EcuDefExtension::Acquisition;
    // A null withdraws the mode that an earlier text has set.
    if (reader.literal(Json::Null)) return mode.reset();
    if (const auto known = readWord<EcuDefExtension::Acquisition>(
            reader, {{"immediate", Immediate}, {"background", Background}, {"disabled", Disabled}}))
        mode = known;
    else
        reader.fail(Code::SyntaxError, "Expected default_acquisition to be immediate, background or disabled",
                    reader.last().source);
}

// The word for the far end depends on the axis, so the caller passes "right" or "bottom". Any
// other word, such as "left", gives Inherit and replaces an earlier alignment.
Alignment readAlignment(ValueReader& reader, std::string_view end) {
    return readWord<Alignment>(reader, {{"center", Alignment::Center}, {end, Alignment::End}})
        .value_or(Alignment::Inherit);
}

// The type of the value chooses the member: 1000 is stored as the resistance, while a string is
// stored as the formula.
void read(ValueReader& reader, Pullup& pullup) {
    if (reader.literal(Json::StringLiteral))
        pullup.text = reader.last().text;
    else if (reader.number())
        pullup.value = reader.numberValue().toDouble();
    else
        reader.reportExpected(Json::StringLiteralOrNumber);
}

/// Reads two numbers: from an object that has them under their keys, or from the beginning of an array.
template <class Pair>
void readPair(ValueReader& reader, Pair& pair) {
    // The object form goes through the pair's own table, where the keys may come in any order and
    // one may be absent.
    if (reader.isAt(Json::BeginObject)) return readRecord(reader, pair);
    if (!reader.beginArray()) return reader.reportExpected(Json::ObjectOrArray);
    // Works for structs with exactly two members of type double. The order of their declaration
    // gives the meaning, so [3, 4] is x = 3 and y = 4 for a point, but width 3 and height 4 for a
    // size.
    auto& [first, second] = pair;
    for (double* const number : {&first, &second}) {
        // An array that is too short is an error, though [3] has already set the first number by
        // then.
        if (!reader.number()) return reader.reportExpected(Json::NumericLiteral);
        *number = reader.numberValue().toDouble();
    }
    // Passes over surplus elements up to the end of the array: [3, 4, 5] gives 3 and 4.
    reader.readElements([&] {
        if (!reader.skipValue()) reader.fail(Code::SyntaxError, "Expected value", reader.current().source);
    });
}

// These three are declared ahead of the templates that call them. Otherwise those templates would
// choose the generic overload for classes, and a point or size could no longer be an array. The
// definitions come after the tables, because a specialisation of Keys has to be declared before
// its first use.
void read(ValueReader& reader, Point& point);
void read(ValueReader& reader, Size& size);
void read(ValueReader& reader, std::shared_ptr<Description>& description);

void read(ValueReader& reader, OptionFilter::Patterns& patterns) {
    reader.readOneOrMany([&] {
        const auto text = reader.readText();
        // A refused pattern is reported with the numeric code of the bad character, so an 'x'
        // would appear as 120. The other patterns of the list are still read.
        if (const auto bad = text ? patterns.add(*text) : std::nullopt)
            reader.refuseValue(badWildcardText(quor::toString(uint32_t(*bad))));
    });
}

void read(ValueReader& reader, std::set<std::string>& texts) {
    // Adds to the set, so names from several texts are merged and duplicates vanish.
    reader.readOneOrMany([&] {
        if (const auto text = reader.readText()) texts.insert(*text);
    });
}

// The fallback for records that have a table. Strings, lists and the other classes with an
// overload of their own don't get here, since overload resolution prefers the more specific
// function. A class without Keys fails to compile.
template <class Record>
    requires std::is_class_v<Record>
void read(ValueReader& reader, Record& record) {
    readRecord(reader, record);
}

/// Adds elements to a list, and keeps those that it already has.
template <class Element>
void read(ValueReader& reader, std::vector<Element>& list) {
    reader.readOneOrMany([&] {
        Element element{};
        // If the position is the same after reading, the value was not consumed, and no default
        // element is added in its place. Comparing positions works for each element type, as the
        // read functions return nothing.
        const char* const start = reader.current().source.data();
        read(reader, element);
        if (reader.current().source.data() != start) list.push_back(std::move(element));
    });
}

/// Returns the id of an object before the object is read, as the id may be its last key.
template <class Id>
std::optional<Id> findId(ValueReader& reader, bool isPattern) {
    // The object is read twice: here just for its id, and then in full by the caller, once the
    // record to change is known.
    const ValueReader::Position start = reader.savePosition();
    std::optional<Id> id;
    reader.beginObject();
    while (!id && reader.key()) {
        if (reader.last().text == "id")
            read(reader, id.emplace());
        else
            reader.skip();
    }
    // The loop also ends when something other than a key follows. That is an error unless the
    // object ends there.
    if (!id && !reader.endObject()) reader.reportExpected(Json::Key);
    // Has to happen before the position is restored, while the last symbol is still the id. Just
    // the ids of templates are patterns; other ids may contain any character.
    const auto bad =
        id && isPattern ? NamePattern(quor::decodeUtf8(reader.last().text)).badWildcard() : std::nullopt;
    // The string has one character, or none if the bad character is 0, so that no null character
    // gets into the message.
    if (bad) reader.refuseValue(badWildcardText(std::wstring(*bad != 0, wchar_t(*bad))));
    reader.restorePosition(start);
    // Comes after the position is restored, so the error points to the start of the object and not
    // to its end.
    if (!id) reader.fail(Code::ExpectedTag, "\"id\" key not found in object", reader.current().source);
    return bad || reader.hasStopped() ? std::nullopt : id;
}

/// Reads records into a list. A record with a known id changes the existing record.
template <class Record>
void read(ValueReader& reader, RecordList<Record>& list) {
    const auto readOne = [&] {
        if (!reader.isAt(Json::BeginObject)) return reader.reportExpected(Json::BeginObject);
        constexpr bool isTemplate = std::is_same_v<Record, FunctionTemplate>;
        const auto id = findId<typename RecordList<Record>::Id>(reader, isTemplate);
        // Without a usable id there is no record to fill. The object is skipped so that reading
        // goes on with the next one.
        if (!id) return reader.skip();
        // Keys that the object leaves out keep their values. If one text gives pin "5" an A2D
        // number and a later one gives it a comment, the pin has both.
        Record& record = list.findOrAdd(*id);
        // Templates are read with the table of Function, as they have no keys of their own. The
        // "id" key is met again here and skipped as unknown where the table lacks it.
        readRecord<std::conditional_t<isTemplate, Function, Record>>(reader, record);
        // Waits for the end of the record, because the numbers that decide the direction can
        // follow in any order. A direction from the text is kept.
        if constexpr (std::is_same_v<Record, Pin>) record.inferDirection();
    };
    if (!reader.isAt(Json::BeginObject) && !reader.isAt(Json::BeginArray))
        return reader.reportExpected(Json::Key);
    reader.readOneOrMany(readOne);
}

// The functions that the tables contain.

template <auto member>
constexpr auto into = [](ValueReader& reader, auto& record) { read(reader, record.*member); };

// Clears the list first, since reading a list appends to it. If one text gives a wire the widths
// [1, 2] and a later one [3], the result is [3] and not [1, 2, 3].
template <auto member>
constexpr auto replacing = [](ValueReader& reader, auto& record) {
    (record.*member).clear();
    read(reader, record.*member);
};

// A pointer to a member can't name a member of a member, so `into` can't reach the patterns inside
// a filter. This function and the next one take that extra step.
template <auto filter>
constexpr auto including =
    [](ValueReader& reader, EcuDefExtension& all) { read(reader, (all.*filter).include); };

template <auto filter>
constexpr auto excluding =
    [](ValueReader& reader, EcuDefExtension& all) { read(reader, (all.*filter).exclude); };

// The key itself tells the kind of the object and its value the name, so {"map": "abc"} means the
// map "abc". If an object has several such keys, the last one counts.
template <ItemKind kind>
constexpr auto naming = [](ValueReader& reader, Extend& extend) {
    extend.kind = kind;
    read(reader, extend.name);
};

template <>
struct Keys<Point> {
    static constexpr Key<Point> table[] = {{"x", into<&Point::x>}, {"y", into<&Point::y>}};
};

template <>
struct Keys<Size> {
    // Long and short keys set the same member. If both are present, the later one wins.
    static constexpr Key<Size> table[] = {
        {"width", into<&Size::width>},
        {"w", into<&Size::width>},
        {"height", into<&Size::height>},
        {"h", into<&Size::height>},
    };
};

template <>
struct Keys<Drawn> {
    static constexpr Key<Drawn> table[] = {
        {"pos", into<&Drawn::pos>},
        {"size", into<&Drawn::size>},
        {"comment", into<&Drawn::comment>},
    };
};

template <>
struct Keys<Lettered> {
    using Base = Drawn;
    // Alignments need functions of their own because the word for the far end differs between the
    // two directions.
    static constexpr Key<Lettered> table[] = {
        {"text_align",
         [](ValueReader& reader, Lettered& part) { part.textAlign = readAlignment(reader, "right"); }},
        {"text_valign",
         [](ValueReader& reader, Lettered& part) { part.textValign = readAlignment(reader, "bottom"); }},
        {"font", into<&Lettered::font>},
    };
};

template <>
struct Keys<Wire> {
    // Colours and widths describe the wire as a whole, so a later text replaces them instead of
    // adding to them.
    static constexpr Key<Wire> table[] = {
        {"colour", replacing<&Wire::colour>},
        {"widths", replacing<&Wire::widths>},
        {"pattern", into<&Wire::pattern>},
        {"text", into<&Wire::text>},
    };
};

template <>
struct Keys<UsedIf> {
    static constexpr Key<UsedIf> table[] = {
        {"func", into<&UsedIf::func>},
        {"expr", into<&UsedIf::expr>},
        {"option", into<&UsedIf::option>},
    };
};

template <>
struct Keys<Pin> {
    using Base = Drawn;
    // The position, size and comment come from the base. Entries of "used_if" have no id to match,
    // so those of a later text are appended.
    static constexpr Key<Pin> table[] = {
        {"func", into<&Pin::func>},      {"dir", into<&Pin::dir>},          {"pwm", into<&Pin::pwm>},
        {"out_pin", into<&Pin::outPin>}, {"out_pin2", into<&Pin::outPin2>}, {"swt", into<&Pin::swt>},
        {"swt2", into<&Pin::swt2>},      {"a2d", into<&Pin::a2d>},          {"timer", into<&Pin::timer>},
        {"ign", into<&Pin::ign>},        {"fuel", into<&Pin::fuel>},        {"pullup", into<&Pin::pullup>},
        {"mux", into<&Pin::mux>},        {"shape", into<&Pin::shape>},      {"wire", into<&Pin::wire>},
        {"used_if", into<&Pin::usedIf>},
    };
};

template <>
struct Keys<DiagramItem> {
    using Base = Lettered;
    // Has an "id" key, unlike the records in a RecordList, because these items are kept in a plain
    // vector and nothing looks up their id beforehand.
    static constexpr Key<DiagramItem> table[] = {
        {"id", into<&DiagramItem::id>},         {"shape", into<&DiagramItem::shape>},
        {"radius", into<&DiagramItem::radius>}, {"stroke_width", into<&DiagramItem::strokeWidth>},
        {"fill", into<&DiagramItem::fill>},     {"text", into<&DiagramItem::text>},
    };
};

template <>
struct Keys<ConnectorSection> {
    using Base = Lettered;
    // Pins are matched by their ids, but diagram items are appended. A later text can therefore
    // change a pin of this section, while a repeated diagram item is added a second time.
    static constexpr Key<ConnectorSection> table[] = {
        {"pin_offset", into<&ConnectorSection::pinOffset>},
        {"pins", into<&ConnectorSection::pins>},
        {"diagram", into<&ConnectorSection::diagram>},
    };
};

template <>
struct Keys<Connector> {
    using Base = Lettered;
    // Sections are matched by id like connectors and pins, so a later text can change a single pin
    // by repeating the ids on the way to it.
    static constexpr Key<Connector> table[] = {
        {"part", into<&Connector::part>},
        {"sections", into<&Connector::sections>},
    };
};

template <>
struct Keys<Timer> {
    static constexpr Key<Timer> table[] = {
        {"tc_alias", into<&Timer::tcAlias>},  {"valid", into<&Timer::valid>},
        {"name", into<&Timer::name>},         {"comment", into<&Timer::comment>},
        {"channels", into<&Timer::channels>},
    };
};

template <>
struct Keys<Switch> {
    static constexpr Key<Switch> table[] = {
        {"valid", into<&Switch::valid>},
        {"channel", into<&Switch::channel>},
        {"comment", into<&Switch::comment>},
    };
};

template <>
struct Keys<A2D> {
    // The resistor may be given here or at the pin; EcuDefExtension brings the two into line after
    // reading.
    static constexpr Key<A2D> table[] = {
        {"channel", into<&A2D::channel>},
        {"name", into<&A2D::name>},
        {"pullup", into<&A2D::pullup>},
        {"comment", into<&A2D::comment>},
    };
};

template <>
struct Keys<PWM> {
    static constexpr Key<PWM> table[] = {{"out_pin", into<&PWM::outPin>}, {"comment", into<&PWM::comment>}};
};

template <>
struct Keys<SystemConstant> {
    static constexpr Key<SystemConstant> table[] = {{"value", into<&SystemConstant::value>}};
};

template <>
struct Keys<NamedObjects> {
    // Serves as the base of functions and also for the "exclude" object of a condition, so both
    // accept the same keys.
    static constexpr Key<NamedObjects> table[] = {
        {"options", into<&NamedObjects::options>}, {"channels", into<&NamedObjects::channels>},
        {"tables", into<&NamedObjects::tables>},   {"maps", into<&NamedObjects::maps>},
        {"objects", into<&NamedObjects::objects>}, {"functions", into<&NamedObjects::functions>},
    };
};

template <>
struct Keys<EnableCondition> {
    static constexpr Key<EnableCondition> table[] = {
        {"expr", into<&EnableCondition::expr>},
        {"option", into<&EnableCondition::option>},
        {"exclude", into<&EnableCondition::exclude>},
    };
};

template <>
struct Keys<Function> {
    using Base = NamedObjects;
    // "functions" is found in the base and holds names. The definitions of functions are under the
    // root key of the same name.
    static constexpr Key<Function> table[] = {
        {"name", into<&Function::name>},     {"comment", into<&Function::comment>},
        {"help", into<&Function::help>},     {"enable_if", into<&Function::enableIf>},
        {"inputs", into<&Function::inputs>}, {"outputs", into<&Function::outputs>},
        {"locals", into<&Function::locals>},
    };
};

template <>
struct Keys<Description> {
    static constexpr Key<Description> table[] = {{"text", into<&Description::text>},
                                                 {"append", into<&Description::append>}};
};

template <>
struct Keys<Extend> {
    // The first group of keys sets both kind and name. "name" sets the name alone, so the kind
    // stays Other unless another key gives it.
    static constexpr Key<Extend> table[] = {
        {"option", naming<ItemKind::Option>},
        {"channel", naming<ItemKind::Parameter>},
        {"table", naming<ItemKind::Table>},
        {"map", naming<ItemKind::Map>},
        {"ecuregister", naming<ItemKind::Register>},
        {"ecustring", naming<ItemKind::String>},
        {"userscalar", naming<ItemKind::UserScalar>},
        {"enum", naming<ItemKind::Enumeration>},
        {"channeltable", naming<ItemKind::ParameterTable>},
        {"logmap", naming<ItemKind::LogMap>},
        {"category", naming<ItemKind::Category>},
        {"logmaptarget", naming<ItemKind::LogMapTarget>},
        {"virtual", naming<Extend::virtualKind>},
        {"name", into<&Extend::name>},
        {"description", into<&Extend::description>},
    };
};

template <>
struct Keys<EcuDefExtension::DefaultPin> {
    using Record = EcuDefExtension::DefaultPin;
    // A key that is absent leaves the default from the struct: a circle of size 1 by 1.
    static constexpr Key<Record> table[] = {{"size", into<&Record::size>}, {"shape", into<&Record::shape>}};
};

template <>
struct Keys<EcuDefExtension> {
    using All = EcuDefExtension;
    // The top-level keys. Each filter has two of them, one for the patterns to include and one
    // with the suffix "_exclude", and both add to what earlier texts have given.
    static constexpr Key<All> table[] = {
        {"default_acquisition", into<&All::defaultAcquisition>},
        {"ecu_family", into<&All::ecuFamily>},
        {"default_pin", into<&All::defaultPin>},
        {"connectors", into<&All::connectors>},
        {"timers", into<&All::timers>},
        {"switches", into<&All::switches>},
        {"a2ds", into<&All::a2ds>},
        {"pwms", into<&All::pwms>},
        {"system_constants", into<&All::systemConstants>},
        {"switch_inputs", including<&All::switchInputs>},
        {"a2d_options", including<&All::a2dOptions>},
        {"pwm_options", including<&All::pwmOptions>},
        {"out_pin_options", including<&All::outPinOptions>},
        {"timer_options", including<&All::timerOptions>},
        {"switch_inputs_exclude", excluding<&All::switchInputs>},
        {"a2d_options_exclude", excluding<&All::a2dOptions>},
        {"pwm_options_exclude", excluding<&All::pwmOptions>},
        {"out_pin_options_exclude", excluding<&All::outPinOptions>},
        {"timer_options_exclude", excluding<&All::timerOptions>},
        {"extend", into<&All::extends>},
        {"functions", into<&All::functions>},
        {"function_templates", into<&All::functionTemplates>},
    };
};

void read(ValueReader& reader, Point& point) {
    readPair(reader, point);
}

void read(ValueReader& reader, Size& size) {
    readPair(reader, size);
}

void read(ValueReader& reader, std::shared_ptr<Description>& description) {
    // Checked before anything is created, so a value of the wrong type leaves a null pointer null.
    if (!reader.isAt(Json::BeginObject) && !reader.isAt(Json::StringLiteral))
        return reader.reportExpected(Json::StringLiteralOrObject);
    // An existing description is changed in place, which everyone who shares the pointer sees. A
    // plain string is short for an object that has just the "text" key.
    if (!description) description = std::make_shared<Description>();
    if (reader.isAt(Json::BeginObject))
        readRecord(reader, *description);
    else
        read(reader, description->text);
}

} // namespace

// The single entry point from outside, called with a key whose value comes next in the reader.
// Since a template can't be used across source files without its definition, this function fixes
// the record type and keeps the tables private.
void readRootKey(ValueReader& reader, const std::string& key, EcuDefExtension& extension) {
    readKey(reader, key, extension);
}

} // namespace quorcom::edx
