/*
 * Tests how items are written to a `QinArchive` and read back in the file versions: which fields
 * survive, which are dropped with a warning, and which are cut or refused. Most tests describe
 * fields as data, built by the macros below, and let `expectFields` take them through the versions
 * by way of `written` and `loaded`. The others pin exact bytes, record sizes and warnings, or feed
 * the reader shortened and damaged records.
 */
#include <functional>

#include <gtest/gtest.h>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/category.h"
#include "ecu/model/data_stream.h"
#include "ecu/model/log_map.h"
#include "ecu/model/map.h"
#include "ecu/model/parameter.h"
#include "ecu/model/parameter_table.h"
#include "ecu/model/profile.h"
#include "ecu/model/region.h"
#include "ecu/model/table.h"
#include "ecu/model/test_definition.h"
#include "framework/serial/archive/archive_errors.h"
#include "setup/sensors/function_table.h"
#include "support/damaged_input.h"

using namespace quorcom;
using namespace std::string_literals;
using enum QinVersion;

namespace {

// What one write leaves behind. The warnings stand in the order in which they were raised, and
// some tests compare that order too.
struct Written {
    std::string bytes;
    std::vector<std::string> warnings;
};

// Writes with any member function that takes an archive, so the same helper serves `serializeQin`,
// the fixed records, the whole form of a map and the profile list of a `Qin`. The template default
// is needed because a default argument takes no part in deducing `Form`.
template <class Form = decltype(&QinItem::serializeQin)>
Written written(auto& item, QinVersion version, Form form = &QinItem::serializeQin) {
    Written result;
    QinArchive archive(version);
    // Connected before anything is written, so that warnings about the first fields are caught as
    // well.
    archive.warnings.connect([&](const String& text) { result.warnings.push_back(text.toUtf8()); });
    (item.*form)(archive);
    result.bytes = archive.contents();
    return result;
}

template <class Item>
std::unique_ptr<Item> loaded(const std::string& bytes, QinVersion version, Qin* definition = nullptr) {
    auto item = std::make_unique<Item>(definition);
    QinArchive archive(bytes, version);
    item->serializeQin(archive);
    // A reader that stops early or skips a field may still return plausible values. Comparing the
    // position with the size shows that it used exactly the bytes that were written.
    EXPECT_EQ(archive.position(), bytes.size());
    return item;
}

/// A field, the first version that can hold it, and a part of the warning for earlier versions, or null.
template <class Item>
struct Field {
    QinVersion first;
    const char* warning;
    // Applied to a new item, and also to one on which all other fields of the list are set. It
    // must therefore not undo what another entry has set.
    std::function<void(Item&)> set;
    // Must be false for a new item. Otherwise a lost field would look like a kept one, so
    // `expectFields` stops if it is true beforehand.
    std::function<bool(const Item&)> isSet;
};

// Takes the fields through all versions from V3_09 on, until `nextQinVersion` answers `Unknown`.
// In each version a field is tested twice: alone, so that a warning can be put down to it, and
// together with all others, so that a field read from the wrong place shows. A field with `first`
// V3_21, for example, has to be gone after a round trip in V3_19 and present after one in V3_21 or
// later.
template <class Item>
void expectFields(const std::vector<Field<Item>>& fields) {
    for (QinVersion version = V3_09; version != Unknown; version = nextQinVersion(version)) {
        Item whole;
        for (const Field<Item>& field : fields) field.set(whole);
        const auto wholeAgain = loaded<Item>(written(whole, version).bytes, version);
        for (const Field<Item>& field : fields) {
            // The index follows from the address, so `field` has to be a reference into the vector
            // and not a copy.
            SCOPED_TRACE(*qinVersionName(version) + ", field " + std::to_string(&field - fields.data()));
            Item item;
            ASSERT_FALSE(field.isSet(item));
            field.set(item);
            const auto [bytes, warnings] = written(item, version);
            // Writing must leave the item as it was, even where the version cannot hold the field
            // and something is converted or dropped.
            EXPECT_TRUE(field.isSet(item));
            EXPECT_EQ(field.isSet(*loaded<Item>(bytes, version)), version >= field.first);
            EXPECT_EQ(field.isSet(*wholeAgain), version >= field.first);
            // Exactly one warning is due if the version is too old and a text is given. With null
            // the field has to vanish silently. The assertion also protects the loop below, which
            // would otherwise search for a null text.
            ASSERT_EQ(warnings.size(), version < field.first && field.warning ? 1U : 0U);
            for (const std::string& warning : warnings)
                EXPECT_NE(warning.find(field.warning), warning.npos) << warning;
        }
    }
}

// Changes one member of the storage and leaves the others alone. `setStorage` takes the whole
// structure, so a copy is changed and handed back.
template <class Change>
void changeStorage(ComType& object, Change change) {
    EcuObject::Storage storage = object.storage();
    change(storage);
    object.setStorage(storage);
}

// Does the same for whatever has `settings` and `setSettings`, here axes, user scalars and log
// maps. The owner may itself be part of an item.
template <class Owner, class Change>
void changeSettings(Owner& owner, Change change) {
    auto settings = owner.settings();
    change(settings);
    owner.setSettings(settings);
}

template <class Change>
void changeScaling(ComType& object, Change change) {
    Scaling scaling = object.scaling();
    change(scaling);
    object.setScaling(scaling);
}

// A line from (0, 1) to (10, 6), with its two points given twice. The tests look up 4 and expect 1
// + 5 * 4 / 10 = 3, a value between the points, so both of them must have survived.
std::shared_ptr<const FunctionTable> twoPoints() {
    return std::make_shared<FunctionTable>(
        FunctionTable::fromArrays(std::vector<int32_t>{0, 10, 0, 10}, std::vector<float>{1, 6, 1, 6}));
}

// clang-format off
#define FIELD(first, warning, set, isSet) {first, warning, [](auto& item) { set; }, [](const auto& item) { return bool(isSet); }}
// Assigns and compares the same expression, so the value has to come back exactly. A value with
// commas inside braces needs parentheses around it, since the preprocessor would split it there.
#define MEMBER(first, warning, member, value) FIELD(first, warning, item.member = value, item.member == value)
// Goes through `changeStorage` because the storage is replaced as a whole, and reads the value
// back from the object.
#define STORAGE(first, warning, member, value) FIELD(first, warning, changeStorage(item, [](auto& it) { it.member = value; }), item.storage().member == value)
#define SCALING(first, warning, member, value) FIELD(first, warning, changeScaling(item, [](auto& it) { it.member = value; }), item.scaling().member == value)
// Names the owner separately, since the settings of an array belong to one of its axes:
// `item.axis(1)` is changed where a user scalar passes `item` itself.
#define SETTING(first, warning, owner, member, value) FIELD(first, warning, changeSettings(owner, [](auto& it) { it.member = value; }), owner.settings().member == value)
// clang-format on

using Indexes = std::vector<uint32_t>;

} // namespace

TEST(Records, OfParametersKeepWhatTheirVersionHolds) {
    // "Öl" and "°C" contain characters outside ASCII, so writer and reader must agree on the
    // encoding. `Indexes(2, 7)` is the vector constructor with a count and means two sevens, not 2
    // and 7. The dynamic name option uses index 0, which has to be distinguishable from having
    // none.
    expectFields<Parameter>({
        FIELD(V3_09, nullptr, item.setName("Öl"), item.name() == "Öl"),
        MEMBER(V3_09, nullptr, units.unit, "°C"),
        MEMBER(V3_24, nullptr, units.quantity, "Heat"),
        STORAGE(V3_09, nullptr, dataRef, (DataRef{0x1234, 2})),
        STORAGE(V3_09, nullptr, isSigned, true),
        STORAGE(V3_09, nullptr, bitMask, 0x0FF0U),
        SCALING(V3_09, nullptr, offset, -40),
        SCALING(V3_09, nullptr, fraction, true),
        SCALING(V3_09, nullptr, reciprocal, true),
        SCALING(V3_30, "Scalar denominator", denominator, 2),
        FIELD(V3_09, nullptr, changeScaling(item, [](Scaling& it) { it.functionTable = twoPoints(); }),
              item.getFunctionTable() && item.getFunctionTable()->lookup(4) == 3),
        MEMBER(V3_09, nullptr, flags.readOnly, true),
        MEMBER(V3_09, nullptr, displayBase, DisplayBase::Binary),
        FIELD(V3_09, nullptr, item.setUserScalarIndex(3), item.userScalarIndex() == 3),
        FIELD(V3_09, nullptr, item.setFormatText("#.##"), item.displayFormatter()),
        FIELD(V3_09, nullptr, item.setComCode(true), item.isComCode(nullptr)),
        MEMBER(V3_09, nullptr, linkedMapIndex, 300),
        MEMBER(V3_12, nullptr, parameterFlag, 2),
        MEMBER(V3_16, ": Profiles", profiles, Indexes(2, 7)),
        MEMBER(V3_17, ": Ignore in", flags.ignoreInConversion, true),
        FIELD(V3_17, ": Old names", item.setOldNames({"Once"}), item.oldName(0) == "Once"),
        FIELD(V3_21, ": Attributes", item.setAttribute("key", {}), item.hasAttribute("key")),
        MEMBER(V3_21, ": Default values", defaultValues, std::vector<uint8_t>(3, 9)),
        MEMBER(V3_21, ": Valid range", validRange.maximum, 99),
        MEMBER(V3_21, ": Default view range", viewRange.minimum, 5),
        MEMBER(V3_22, ": Categories", categories, Indexes(1, 4)),
        MEMBER(V3_23, nullptr, description, "Told"),
        MEMBER(V3_27, ": Hidden", flags.hidden, true),
        FIELD(V3_28, ": Dynamic name", item.setDynamicNameOption(0), item.dynamicNameOption() == 0),
        STORAGE(V3_30, ": Floating point raw", isFloating, true),
        STORAGE(V3_32, ": Inter-element", elementPadding, 3),
        STORAGE(V3_32, "STATIC_LAYOUT", hasStaticLayout, true),
        STORAGE(V3_32, ": Bit shift", bitShift, -2),
        STORAGE(V3_32, ": Per-object endian", endianMode, quor::ByteOrder::Little),
        MEMBER(V3_32, ": DISCRETE", flags.discrete, true),
        MEMBER(V3_34, ": IDENTIFIER", identifier, "a"),
        MEMBER(V3_34, ": LONG_IDENTIFIER", longIdentifier, "b"),
        MEMBER(V3_34, ": DISPLAY_IDENTIFIER", displayIdentifier, "c"),
    });
}

TEST(Records, OfArraysKeepTheirAxes) {
    // Several numbers are chosen to exceed narrow fields: 70000 elements do not fit into 16 bits,
    // and the index 40000 does not fit into 16 bits with a sign. The second axis gets values other
    // than the first, so that mixing them up shows.
    expectFields<Map>({
        SETTING(V3_09, nullptr, item.axis(0), size, 70000U),
        SETTING(V3_09, nullptr, item.axis(0), start, -2.5),
        SETTING(V3_09, nullptr, item.axis(0), tableOrParameterIndex, 40000),
        SETTING(V3_09, nullptr, item.axis(0), userScalarIndex, 5),
        SETTING(V3_09, nullptr, item.axis(1), userScalarIndex, 6),
        SETTING(V3_09, nullptr, item.axis(1), axisFlags, Axis::optionsMode),
        SETTING(V3_09, nullptr, item.axis(1), start, -1),
        SETTING(V3_09, nullptr, item.axis(1), step, 17),
        SETTING(V3_27, "channel options", item.axis(1), channelOptionIndex, 0),
        SETTING(V3_27, "table options", item.axis(1), tableOptionIndex, 8),
        SETTING(V3_29, "formatter strings", item.axis(1), formatterString, "#.#"),
        SETTING(V3_32, nullptr, item.axis(1), allocatedSize, 32U),
        MEMBER(V3_09, nullptr, mapWords[2], 77U),
        FIELD(V3_09, nullptr, item.setMapCode(127), item.mapCode() == 127),
    });
    expectFields<Table>({
        SETTING(V3_09, nullptr, item.axis(), size, 300U),
        SETTING(V3_09, nullptr, item.axis(), axisFlags, 0x1900U),
        SETTING(V3_09, nullptr, item.axis(), userScalarIndex, 0),
        FIELD(V3_09, nullptr, changeScaling(item, [](Scaling& it) { it.functionTable = twoPoints(); }),
              item.getFunctionTable()),
        MEMBER(V3_35, "DIFFERENCE", differenceDeposits, true),
    });
    expectFields<DataStream>({FIELD(V3_09, nullptr, item.setSampleCount(40), item.sampleCount() == 40)});
    // The name of 64 characters has to come back in full, unlike that of an option, which older
    // versions cut. An index of -1 still counts as an element, hence the count of 2.
    expectFields<ParameterTable>({
        FIELD(V3_09, nullptr, item.setName(std::string(64, 'n')), item.name().length() == 64),
        FIELD(V3_09, nullptr, item.setParameterIndexes({4, -1}),
              item.elementCount(nullptr) == 2 && item.parameterIndexes()[1] == -1),
        SETTING(V3_09, nullptr, item.axis, step, 0.1),
        SETTING(V3_09, nullptr, item.axis, tableOrParameterIndex, 12),
        SETTING(V3_23, nullptr, item.axis, units.unit, "rpm"),
        SETTING(V3_23, nullptr, item.axis, userScalarIndex, 2),
    });
}

TEST(Records, OfOtherItemsKeepWhatTheirVersionHolds) {
    expectFields<UserScalar>({
        SETTING(V3_09, nullptr, item, scale.constant, 0.25),
        SETTING(V3_09, nullptr, item, scale.optionGain, 0.1),
        SETTING(V3_09, nullptr, item, scale.optionMultiplies, false),
        SETTING(V3_09, nullptr, item, offset.optionOffset, 7),
        SETTING(V3_09, nullptr, item, offset.optionIndex, 3),
        SETTING(V3_09, nullptr, item, fraction, true),
        FIELD(V3_09, nullptr, changeSettings(item, [](auto& it) { it.functionTable = twoPoints(); }),
              item.getFunctionTable() && item.getFunctionTable()->lookup(4) == 3),
        FIELD(V3_09, nullptr, item.setActive(true), item.isActive()),
        FIELD(V3_09, nullptr, item.setReference(9), item.referenceIndex() == 9),
        SETTING(V3_27, "Dynamic user scalar units", item, dynamicUnitsOptionIndex, 1),
        FIELD(V3_29, ": Format strings", item.setFormatText("#.#"), item.hasFormat()),
        MEMBER(V3_33, "Hidden flag", hidden, true),
        FIELD(V3_33, "Attributes", item.setAttribute("key", "x"), item.hasAttribute("key")),
        MEMBER(V3_33, "'LongIdentifier'", longIdentifier, "b"),
    });
    // The negative value must keep its sign in all versions, including those with narrow entries.
    // The name has no place before V3_18 and is dropped without a warning.
    expectFields<Enumeration>({
        FIELD(V3_18, nullptr, item.setName("Gears"), item.name() == "Gears"),
        FIELD(V3_09, nullptr, item.addEntry(-1, "Rück"), item.textAt(item.indexOf(-1)) == "Rück"),
    });
    // The end address is inclusive: 0x4000 + 0x100 - 1 = 0x40FF.
    expectFields<Region>({
        FIELD(V3_09, nullptr, item.set(0x100, {0x4000}, {0x20, 2}, "Main", 6),
              item.regionSize == 0x100 && item.endRef.address == 0x40FF && item.thirdRef.size == 2 &&
                  item.regionType == 6 && item.name() == "Main"),
        MEMBER(V3_19, nullptr, layoutMode, 3U),
        MEMBER(V3_32, "Per-region endian", endianMode, quor::ByteOrder::Little),
    });
    // A length of 40000 exceeds the signed 16-bit range and must not come back negative.
    expectFields<EcuString>({
        FIELD(V3_09, nullptr, item.setLength(40000), item.length() == 40000),
        FIELD(V3_09, nullptr, item.setDataRef({0x80, 2}), item.storage().dataRef.address == 0x80),
        MEMBER(V3_09, nullptr, flags.readOnly, true),
        MEMBER(V3_26, nullptr, description, "Told"),
    });
    expectFields<LogMap>({
        SETTING(V3_09, nullptr, item, logParameterIndex, 4),
        SETTING(V3_09, nullptr, item, secondary, (LogMap::Condition{2, -1.5, 8})),
        SETTING(V3_09, nullptr, item, filterType, LogMapFilter::BellShaped),
        SETTING(V3_09, nullptr, item, maxPercentChangeNeg, 12.5),
    });
    expectFields<Category>(
        {MEMBER(V3_09, nullptr, categoryText, "More"), MEMBER(V3_09, nullptr, parentIndex, 2)});
}

TEST(Records, OfEnumerationsLoseRangesAndTheirInvalidText) {
    Enumeration enumeration;
    // Covers 10 to 19. The end is excluded, as 20 is shown with the text for invalid values
    // further down.
    enumeration.entries = {{"Mid", 10, 20}};
    enumeration.invalidString = "?";
    enumeration.identifier = "id";
    EXPECT_EQ(written(enumeration, V3_31).warnings.size(), 3U);
    // Of the range only its first value 10 is left in this version, so 15 is no longer known. The
    // enumeration's own text "?" is gone as well, and "-" is shown instead.
    EXPECT_EQ(loaded<Enumeration>(written(enumeration, V3_31).bytes, V3_31)->rawToText(15, {}, 0, nullptr),
              "-");
    const auto again = loaded<Enumeration>(written(enumeration, V3_33).bytes, V3_33);
    EXPECT_EQ(again->rawToText(15, {}, 0, nullptr) + again->rawToText(20, {}, 0, nullptr) + again->identifier,
              "Mid?id");
    EXPECT_EQ(written(enumeration, V3_17).warnings, written(enumeration, V3_31).warnings);
    // One entry, the value 10 (written as a newline) and the length 3, as 16-bit numbers with the
    // low byte first, followed by the text.
    EXPECT_EQ(written(enumeration, V3_17).bytes, "\1\0\n\0\3\0Mid"s);
    // The length claims 65535 characters, but the input ends there.
    EXPECT_THROW(loaded<Enumeration>("\1\0\n\0\xFF\xFF"s, V3_17), quor::Exception);
}

// Pins the sizes of records in two old forms: `fixed` is what `writeFixedRecord` produces for
// V3_06, and `padded` what `serializeQin` produces for V3_13. A fixed size of 0 means that nothing
// is written in that form, as with log maps.
TEST(Records, OfOldFilesHaveTheirSizes) {
    struct Case {
        std::shared_ptr<QinItem> item;
        size_t fixed, padded;
    };
    const Case cases[] = {
        {std::make_shared<Parameter>(), 84, 127},  {std::make_shared<Option>(), 82, 124},
        {std::make_shared<Table>(), 100, 140},     {std::make_shared<Map>(), 139, 177},
        {std::make_shared<DataStream>(), 80, 126}, {std::make_shared<UserScalar>(), 37, 207},
        {std::make_shared<EcuString>(), 80, 124},  {std::make_shared<Region>(), 43, 43},
        {std::make_shared<LogMap>(), 0, 227},
    };
    for (const auto& [item, fixed, padded] : cases) {
        // Longer than the name field, so the sizes also show that a long name is cut and doesn't
        // make the record grow. Of the 30 letters 19 are left in the fixed record.
        item->setName(std::string(30, 'n'));
        const std::string bytes = written(*item, V3_06, &QinItem::writeFixedRecord).bytes;
        EXPECT_EQ(bytes.size(), fixed);
        EXPECT_EQ(std::ranges::count(bytes, 'n'), fixed == 0 ? 0 : 19);
        EXPECT_EQ(written(*item, V3_13).bytes.size(), padded);
    }
    EcuString text;
    // Two different bytes reveal their order: 0x0102 has to appear as 2, 1. In the fixed record of
    // 80 bytes the length takes the last two, from position 78.
    text.setLength(0x0102);
    EXPECT_EQ(written(text, V3_13).bytes.substr(78, 2), "\2\1");
    EXPECT_EQ(written(text, V3_06, &QinItem::writeFixedRecord).bytes.substr(78), "\2\1");
}

// Reads a record spelled out byte by byte. Round trips cannot notice if writer and reader change
// in the same way, but this test does. The suffix `s` is essential, as the text contains zero
// bytes and a plain character pointer would end at the first one.
TEST(Records, OfTablesHaveTheseBytes) {
    // clang-format off
    const std::string bytes =
        "\1\0\0\0T" "\1\0\0\0u\1\0\0\0q" "\x34\x12\0\0\2\0\0\0\0\0" // name, units, address
        "\x84\0\3\0\0\0" "\x84\0\7\0\0\0" "\0\0"                    // scale, offset, denominator
        "\1\0\1\0\1\0" "\0\0\0\0\0\0\0\0" "\0\0\0\0" "\0"           // flags and base, mask, reserved, no table
        "\1\0\5" "\1\0\6" "\xFF\xFF\0\2\0" "#.#\0\0\0\0\0\0\0\0\0" "\0" // limits, links, format, no codes
        "\1\0\0\0\4\0\0\0" "\1" "\0\0\0\0" "\0\0\0\0" "\0\0\0\0"    // profiles, ignored, names, attributes, defaults
        "\1\0\x08\0\0\0\0\0\0" "\1\0\0\0\x09\0\0\0" "\1\0\0\0d"     // bounds, categories, description
        "\0" "\3\0\0\0" "\0" "\4\0\0\1\xFE\xFF\1"                   // hidden, name option, floating, layout
        "\1\0\0\0i\0\0\0\0\0\0\0\0"                                 // identifiers
        "\x10\0\0\x12" "\5\0\0\0" "\0\0\0\x3F" "\xFF\xFF\6\0\xFF\xFF" "\0\0\0\0" "\x20\0\0\0" "\7\0" // the axis
        "\1"s;
    // clang-format on
    const auto table = loaded<Table>(bytes, V3_35);
    EXPECT_EQ(table->storage().dataRef, (DataRef{0x1234, 2}));
    EXPECT_TRUE(table->flags.readOnly && table->storage().isSigned && table->flags.ignoreInConversion &&
                table->flags.discrete && table->differenceDeposits);
    // Scale 3 and offset 7 give 2 * 3 + 7 = 13. The denominator stored as 0 must not be used as a
    // divisor.
    EXPECT_EQ(table->toPhysical(2, {}, nullptr), 13);
    EXPECT_EQ(table->getEnumerationIndex(), 2);
    // Comes from the bounds near the end of the record, not from the older limits, which hold 5
    // and 6.
    EXPECT_EQ(table->validRange.minimum, 8);
    EXPECT_EQ(table->categories, Indexes{9});
    EXPECT_EQ(table->dynamicNameOption(), 3);
    // The bytes FE FF, low byte first, are -2 in 16 bits with a sign.
    EXPECT_EQ(table->storage().bitShift, -2);
    const Axis::Settings& axis = table->axis().settings();
    // The step is stored as a 32-bit floating point number: the bytes 00 00 00 3F stand for 0.5.
    // An index stored as FF FF means none and is read as -1.
    EXPECT_EQ(std::tuple(axis.size, axis.start, axis.step, axis.tableOrParameterIndex,
                         axis.channelOptionIndex, axis.allocatedSize, axis.userScalarIndex),
              std::tuple(16U, 5, 0.5, -1, 6, 32U, 7));
    // The limits follow from the type. Those in the record are ignored.
    EXPECT_EQ(table->range({}, true, nullptr).maximum, table->physicalMaximum(nullptr));
    std::string withFloatIndex = bytes;
    // The start of an axis may be stored as an integer or as a floating point number. Here the
    // integer 5 is replaced by the four bytes of 5.0F, and both have to be read as 5. Searching
    // from the end finds the axis, which comes last but for one byte.
    withFloatIndex.replace(bytes.rfind("\5\0\0\0"s), 4, "\0\0\xA0\x40"s);
    EXPECT_EQ(loaded<Table>(withFloatIndex, V3_35)->axis().settings().start, 5);
}

// Uses values that the record has no room for. Some are cut with a warning, others replaced by a
// usable value on reading, and a region with impossible bounds is refused.
TEST(Records, CutAndMendWhatDoesNotFit) {
    Option option(nullptr, "A name of 25 characters..", {0x10, 8});
    option.units.unit = "kilopascal";
    option.setFormatText("###########.#");
    option.setScaling({.scale = 5, .denominator = 2});
    option.displayBase = DisplayBase(7);
    option.validRange.minimum = -5;
    // Needs 33 bits. The lower 32 are kept, which leaves a mask of 1.
    changeStorage(option, [](auto& storage) { storage.bitMask = 0x100000001; });
    const auto [bytes, warnings] = written(option, V3_22);
    // Compares the order too, so moving the writing of a field to another place in the record can
    // make this fail.
    EXPECT_EQ(
        warnings,
        (std::vector<std::string>{
            R"("A name of 25 characters.." truncated to "A name of 25 charact")",
            R"("kilopascal" units truncated to "kilopa")",
            "bitmask value is to large to be stored in archive",
            R"("###########.#" format text truncated to "###########.")",
            "A name of 25 characters..: Scalar denominator cannot be stored in Qin file versions < 3.30.  "
            "Scalar will be converted to a floating point number."}));
    const auto again = loaded<Option>(bytes, V3_22);
    // 5 / 2, now held as a single number because the version has no denominator.
    EXPECT_EQ(again->getScale(), 2.5);
    EXPECT_EQ(again->bitMask(), 1U);
    // 7 was written as it is, and the reader replaced it by a base it knows.
    EXPECT_EQ(again->displayBase, DisplayBase::Decimal);
    EXPECT_EQ(again->validRange.minimum, -5);
    // V3_21 keeps a maximum of 99, as the parameter test shows, but not this minimum of -5. It has
    // to come back without a value rather than as some other number.
    EXPECT_EQ(loaded<Option>(written(option, V3_21).bytes, V3_21)->validRange.minimum.tag,
              TaggedNumber::None);

    // Fills an option that already has other settings, so leftovers would show. The maximum is 255
    // * 1 + 3 = 258: a scale of 0 counts as 1, and the mask 0x0F does not narrow the limit. The
    // user scalar of the record is not taken over, and the earlier format text has to be gone.
    option.initFromFixedRecord({.name = "Old",
                                .dataRef = {1, 1},
                                .scale = 0,
                                .offset = 3,
                                .bitMask = 0x0F,
                                .userScalarIndex = 2,
                                .enumerationIndex = 1});
    EXPECT_EQ(option.range({}, true, nullptr).maximum, 258);
    EXPECT_EQ(option.userScalarIndex(), -1);
    EXPECT_EQ(option.displayFormatter(), nullptr);

    Region region;
    // The size 0x10000 is one more than 16 bits can hold, which V3_18 reports.
    region.set(0x10000, {0x4000}, {}, "Large", 0);
    EXPECT_EQ(written(region, V3_18).warnings.size(), 1U);
    // Puts the end before the start at 0x4000. Writing accepts this, and the reader has to refuse
    // it.
    region.endRef.address = 0x3000;
    EXPECT_THROW(loaded<Region>(written(region, V3_35).bytes, V3_35), quor::ArchiveException);
}

TEST(Records, WarnOfNumbersTooWideForTheirVersion) {
    Option far(nullptr, "Far", {0x12345, 2}), nowhere;
    // The address needs more than 16 bits, which is too much for V3_15 but not for V3_16. Having
    // no address at all is no reason for a warning.
    EXPECT_EQ(written(far, V3_15).warnings.size(), 1U);
    EXPECT_EQ(written(far, V3_16).warnings.size(), 0U);
    EXPECT_EQ(written(nowhere, V3_15).warnings.size(), 0U);

    Option counter(nullptr, "Counter", {0x10, 4});
    // The maximum lies above 2147483647, the largest 32-bit number with a sign. V3_29 drops it
    // with a warning, and the view then reaches to the limit of the 4-byte type.
    counter.viewRange = {5U, 3'000'000'000U};
    const auto [bytes, warnings] = written(counter, V3_29);
    EXPECT_EQ(warnings.size(), 1U);
    EXPECT_EQ(loaded<Option>(bytes, V3_29)->defaultViewRange(nullptr).maximum, UINT32_MAX);

    // Tests both sides of each limit. In V3_17 65535 still fits, while 65536 and -32769 do not.
    // V3_31 ends at 0xFFFFFFFF, and V3_32 goes beyond it. The first case spells out the tuple type
    // for the others.
    for (const auto& [value, version, count] : {std::tuple<int64_t, QinVersion, size_t>{0xFFFF, V3_17, 0},
                                                {0x10000, V3_17, 1},
                                                {-0x8001, V3_17, 1},
                                                {0xFFFFFFFF, V3_31, 0},
                                                {0x100000000, V3_31, 1},
                                                {0x100000000, V3_32, 0}}) {
        Enumeration enumeration;
        enumeration.addEntry(value, "Wide");
        EXPECT_EQ(written(enumeration, version).warnings.size(), count) << value;
    }
}

// `serialize` stores a map completely in either version, whereas `serializeQin` follows the limits
// of the file format. The values are chosen accordingly: a format text that would be cut in a
// file, a start of 0.1 that would change as a 32-bit number, and an index above 65535.
TEST(Records, InTheirWholeFormKeepWhatFilesLeaveOut) {
    Map map(nullptr, "Fuel", {0x100, 4});
    map.setScaling({.functionTable = twoPoints()});
    map.setFormatText("############.#");
    map.setMapCode(9);
    map.mapWords = {1, 2, 3};
    map.axis(1).setSettings(
        {.axisFlags = 0x1400, .size = 4, .start = 0.1, .step = 3, .userScalarIndex = 70000});
    for (const QinVersion version : {V3_29, V4_00}) {
        const std::string bytes = written(map, version, &Map::serialize).bytes;
        Map again;
        QinArchive archive(bytes, version);
        again.serialize(archive);
        EXPECT_EQ(archive.position(), bytes.size());
        // The function table has to be there again, as it turns 4 into 3.
        EXPECT_EQ(again.toPhysical(4, {}, nullptr), 3);
        EXPECT_EQ(again.formatText(), map.formatText());
        EXPECT_EQ(again.mapWords, map.mapWords);
        const Axis::Settings& axis = again.axis(1).settings();
        EXPECT_EQ(std::tuple(axis.start, axis.step, axis.userScalarIndex), std::tuple(0.1, 3, 70000));
    }
}

// Reading a list replaces the profiles that are there instead of adding to them. The lookup by
// name must follow too: "road" leads to the second new item, and "Gone" to nothing.
TEST(Records, OfProfilesReplaceTheList) {
    Qin first, second;
    first.add<Profile>("Race");
    first.add<Profile>("Road");
    second.add<Profile>("Gone");
    QinArchive archive(written(first, V3_35, &Qin::serializeItems<Profile>).bytes);
    second.serializeItems<Profile>(archive);
    EXPECT_EQ(second.find<Profile>("road"), second.at<Profile>(1));
    EXPECT_EQ(second.find<Profile>("Gone"), nullptr);
}

// Runs the same test for many record types, as their readers differ in the counts, lengths and
// nested parts they trust.
template <class Item>
class DamagedRecords : public testing::Test {};
using RecordTypes = testing::Types<Parameter, Table, Map, DataStream, ParameterTable, UserScalar, Enumeration,
                                   Region, EcuString, LogMap, Category>;
TYPED_TEST_SUITE(DamagedRecords, RecordTypes);

TYPED_TEST(DamagedRecords, EndInAnException) {
    TypeParam item;
    item.setName("Some name");
    // Adds parts of variable length, so that cuts and changed bytes also hit the counts in front
    // of them.
    if constexpr (std::derived_from<TypeParam, ComType>) item.setScaling({.functionTable = twoPoints()});
    if constexpr (std::same_as<TypeParam, Enumeration>) item.addEntry(1, "One");
    for (const QinVersion version : {V3_13, V3_22, V3_35}) {
        // Loads into a new definition on each call, so that no damaged record affects the next
        // one. The option gives an index of 0 something to refer to. The item is declared after
        // the definition it points to and is therefore destroyed first.
        const auto read = [&](const std::string& bytes) {
            TestDefinition test;
            test.addOption(TaggedNumber::Int8);
            QinArchive archive(bytes, version);
            TypeParam again(&test.qin);
            again.serializeQin(archive);
            // Indexes and counts from a damaged record may do harm only when they are used, so the
            // loaded item is also asked for results that depend on them.
            again.widestText(automaticDecimals, nullptr);
            again.elementCount(nullptr);
        };
        const std::string bytes = written(item, version).bytes;
        // Tries all shorter lengths, from an empty record to one lacking its last byte. The full
        // length is left out, as it loads without an exception.
        for (size_t size = 0; size < bytes.size(); ++size)
            EXPECT_THROW(read(bytes.substr(0, size)), quor::ArchiveReadFailException);
        EXPECT_TRUE(survivesDamage(bytes, read, 200));
    }
}
