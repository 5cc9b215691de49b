/*
 * Checks how a calibration is written to a file and read back: what survives the round trip, how
 * the stored items are laid out, and how foreign, old, cut or damaged input is treated. A test
 * first adds regions, objects and log maps to the definition `qin`, because opening matches the
 * file against it. The input is then either built item by item in the shared `file` session or
 * taken from saved(), and open() returns the messages that the tests compare. savedFile() goes the
 * other way: it loads the saved bytes into `file`, so that single items can be inspected or
 * changed.
 */
#include "ecu/calibration/test_calibration.h"

#include <numeric>

#include "ecu/calibration/calibration_errors.h"
#include "ecu/calibration/calibration_items.h"
#include "ecu/calibration/characteristics.h"
#include "ecu/python.h"
#include "framework/services/files.h"
#include "setup/store/session.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"
#include "support/damaged_input.h"
#include "support/thrown_message.h"

using namespace quorcom;
using namespace Velmora5;
using testing::ElementsAre;
using testing::IsEmpty;
using enum ICalibration::SaveStatus;

namespace {

// The one session `file` serves both directions, so newFile() and savedFile() each discard what
// the other left in it. A test that still needs the old content has to keep it as bytes.
class CalibrationFiles : public testing::Test, protected TestCalibration {
  protected:
    /// Replaces `file` by a new one that contains only the name and the version of this definition.
    ItemWriter newFile() {
        file.reset();
        const ItemWriter root(file.root());
        // The space at the end fills the version field, which is five bytes long. It doesn't count
        // in the comparison: such a file is accepted for version 1.20.
        root.append(TID_QIN_FILE).text(VID_NAME, qin->name).bytes(VID_VERSION, "1.20 ");
        return root;
    }
    /// Saves the calibration to `file`.
    ItemHandle savedFile() {
        EXPECT_EQ(file.openBytes(saved()), 0U);
        return file.root();
    }
    quor::StringList openFile() { return open(file.toBytes()); }
    // Gives `count` bytes that rise by one from `first`, so that a byte found later tells from
    // which offset it came. For example, counting(0x19, 1) ends with 0x19.
    static Bytes counting(size_t count, uint8_t first) {
        Bytes bytes(count);
        std::iota(bytes.begin(), bytes.end(), first);
        return bytes;
    }
    // A log map needs a base map for its shape. The 2 x 3 map is added only if the test has no map
    // yet, which gives 6 cells: 48 bytes of data, 6 states, and 24 bytes each for targets and
    // modifications.
    LogMap& addLogMap(const String& name) {
        if (!qin->at<Map>(0)) addMap("Fuel", 0x100, 2, 3);
        LogMap& logMap = qin->add<LogMap>(name);
        logMap.setSettings({.useModMap = true});
        return logMap;
    }
    /// Creates a calibration that contains every kind of data.
    void startWithEverything() {
        qin->fromA2l = true;
        addRegion("Flash", {0x100, 16}, Region::additiveLayout);
        // A region of this type isn't written to the file, which is why the layout test below
        // counts one TID_REGION for two regions.
        addRegion("Running", {0x200, 16}).regionType = 5;
        addOption("Cell");
        addLogMap("Lambda");
        const ItemWriter root = newFile();
        root.text(VID_SEMANTIC, String("aspect")).text(VID_EDITOR_NAME, String("Older"));
        root.append(TID_REF_TEMPLATE).append(TID_MAP).text(VID_NAME, String("Fuel"));
        root.append(TID_TEMPLATE).data(std::string("sheet"));
        root.append(TID_QUOR_ECU_PACKAGE)
            .text(VID_FILE_NAME, String("a.edx"))
            .text(VID_SHA_DIGEST, String("ab"))
            .data(std::string("{system_constants: {id: A, value: 4}}"));
        // This log map is unknown to the definition and brings its own description. Its 48 bytes
        // are 6 cells of 8 bytes. The weight is the second half of a cell, so the first cell has
        // the bytes 4, 5, 6, 7 there, read as 0x07060504.
        root.append(TID_LOG)
            .text(VID_NAME, String("Own"))
            .text(VID_VARSTR, String("<logmap name='Own' map_base='fuel'/>"))
            .append(TID_DATA)
            .data(counting(48, 0));
        // Opening replaces the data of the calibration, so it has to come before the values that
        // are set below. The messages about data that this small file lacks are of no interest
        // here.
        openFile();
        put(0x100, {1, 2}, 0xC3);
        put(0, {9});
        calibration->setNotes("Regen, 12 °C");
        calibration->setUserScalarText("psi");
        calibration->setOutputName("O2", "Pump");
        // O2 is named before O1 on purpose: the names keep the order in which they were added, so
        // "Pump" must still be the first one after loading.
        calibration->setOutputName("O1", "Fan");
        calibration->setValue("tyres", quor::VariantList{"soft", 0.1, true});
        calibration->setLogMapCell(*qin->at<LogMap>(0), 1, 2, {1.5, 4, 2});
        calibration->setLogMapTarget(*qin->at<LogMap>(0), 1, 1, 0.5F);
        calibration->setLogMapModValue(*qin->at<LogMap>(0), 0, 1, 77);
    }
    void expectEverything() {
        // The log map comes from the definition of the calibration and not from `qin`, because
        // this is also called for a clone, which has a definition of its own.
        const LogMap& lambda = *calibration->definition()->at<LogMap>(0);
        EXPECT_THAT(get({0x100, 2}), ElementsAre(1, 2));
        EXPECT_THAT(statesOf({0x100, 3}), ElementsAre(0xC3, 0xC3, 0));
        EXPECT_THAT(get({0}), ElementsAre(9));
        EXPECT_EQ(calibration->notes() + calibration->userScalarText() + calibration->outputNameAt(0).second,
                  "Regen, 12 °CpsiPump");
        EXPECT_EQ(calibration->getValue("tyres", {}), quor::VariantList({"soft", 0.1, true}));
        EXPECT_EQ(calibration->details().miscItems.size(), 1U);
        EXPECT_EQ(calibration->details().templateText, "sheet");
        EXPECT_THAT(calibration->aspect()->maps, ElementsAre("Fuel"));
        EXPECT_EQ(calibration->systemConstant("A"), "4");
        EXPECT_EQ(lambda.readRaw({1, 2}, nullptr).value, 1.5);
        EXPECT_EQ(calibration->getLogMapTarget(lambda, 1, 1), 0.5);
        EXPECT_EQ(calibration->getLogMapModValue(lambda, 0, 1), 77U);
        // A log map made on the spot finds the data of "Own" by its name, whatever the case of the
        // letters.
        EXPECT_EQ(calibration->getLogMapCell(LogMap(calibration->definition(), "own"), 0, 0)->weight,
                  0x07060504);
    }

    Session file;
};

} // namespace

TEST_F(CalibrationFiles, EverythingComesBackAndIsCloned) {
    startWithEverything();
    EXPECT_EQ(calibration->details().editorName, "Older");
    const std::string bytes = saved();
    const auto original = calibration, copy = calibration->clone();
    EXPECT_NE(copy->definition(), qin.get());
    // Changes the original after the clone was made. If both shared their memory, the 7 would turn
    // up in the bytes that the copy saves.
    put(0x102, {7});
    calibration = copy;
    EXPECT_TRUE(saved() == bytes);
    expectEverything();

    EXPECT_THAT(open(bytes), IsEmpty());
    EXPECT_EQ(calibration->text() + calibration->details().editorName, "bufferQUOR Varneth");
    EXPECT_TRUE(calibration->checksumsValid());
    // Opening also makes the region bytes from the file the reference, so "Fuel" at 0x100 doesn't
    // count as modified although it holds 1 and 2. "Cell" lies outside the regions, has no such
    // reference and is still listed.
    EXPECT_THAT(namesOf(calibration->modifiedObjects()), ElementsAre("Cell"));
    // From here on the file is compared with what an opened calibration saves: opening and saving
    // once more must not change a byte.
    const std::string again = saved();
    open(again);
    EXPECT_TRUE(saved() == again);
    expectEverything();
}

TEST_F(CalibrationFiles, HaveTheLayoutThatOtherProgramsRead) {
    startWithEverything();
    qin->name = "Motorgerät";
    qin->version = "4.1";
    const ItemHandle root = savedFile(), region = childOf(root, TID_REGION);
    // A type is listed once however many items have it; this file has two log maps and two output
    // names.
    EXPECT_THAT(getTypeList(root),
                testing::UnorderedElementsAre(TID_ROOT, TID_REF_TEMPLATE, TID_TEMPLATE, TID_REGION,
                                              TID_USER_SCALAR, TID_LOG, TID_NOTES, TID_OUTPUT_NAME,
                                              TID_MISC_ITEMS, TID_QUOR_ECU_PACKAGE));
    // The name field takes just "Motorger" of "Motorgerät", while the version "4.1" is filled up
    // with zeros to five bytes.
    EXPECT_EQ(getString(root, VID_VENDOR) + getString(childOf(root, TID_ROOT), VID_NAME), "QUORMotorger");
    EXPECT_THAT(*findBytes(childOf(root, TID_ROOT), VID_VERSION), ElementsAre('4', '.', '1', 0, 0));
    EXPECT_EQ(VM5_getItemCount(root, TID_REGION), 1U);
    // The state 0xC3 is stored twice: TID_STATE gets 3, without the two upper bits, and TID_FLAGS
    // gets the whole value.
    EXPECT_EQ(dataOf(childOf(region, TID_STATE)).substr(0, 1) + dataOf(childOf(region, TID_FLAGS))[0],
              "\x03\xC3");
    EXPECT_EQ(dataOf(childOf(root, TID_NOTES)), std::string("Regen, 12 °C") + '\0');
    EXPECT_EQ(getString(childOf(root, TID_LOG), VID_NAME) + getString(lastItem(root, TID_LOG), VID_NAME),
              "LambdaOwn");
    // Offset 40 is where the last of the six cells starts, which is cell (1, 2). It holds 1.5 as a
    // little-endian float, 00 00 C0 3F, and then the weight 4. The length is given because the
    // literal contains zeros.
    EXPECT_EQ(dataOf(childOf(childOf(root, TID_LOG), TID_DATA)).substr(40),
              std::string("\0\0\xC0\x3F\4\0\0\0", 8));
    EXPECT_EQ(dataOf(childOf(childOf(lastItem(root, TID_MISC_ITEMS), TID_DATA), TID_DATA)),
              std::string("\x09\0\0\x46\0\0\0\0", 8));
}

TEST_F(CalibrationFiles, SavingTellsWhyItFails) {
    const TemporaryFolder folder;
    const String path = (folder.path / "a.cal").string();
    start();
    EXPECT_EQ(calibration->saveToFile("calibration.cal", nullptr), NoFile);
    EXPECT_EQ(calibration->saveToFile(path + "/no/folder", nullptr), Failed);
    EXPECT_EQ(calibration->saveToFile(path, nullptr), Saved);
    const std::string before = saved();
    // 300 characters are too many for a text field of the file, so this name makes the saves below
    // fail while the calibration itself accepts it.
    calibration->setOutputName("O1", std::string(300, 'x'));
    quor::parsers::ListReporter reporter;
    EXPECT_EQ(calibration->saveToFile(path, &reporter), Failed);
    EXPECT_THAT(textsOf(reporter), ElementsAre("A calibration file cannot hold the VARSTR value of \"O1\""));
    // The failed save must leave the earlier file as it was, byte for byte.
    EXPECT_TRUE(quor::readFileBytes(path) == before);
    // The overlong name is still set. Where the read-only mark has no effect, saving therefore
    // gets further and ends with Failed, not with Saved.
    quor::setReadOnly(path, true);
    // For a user who may write all files, this file isn't read-only.
    EXPECT_EQ(calibration->saveToFile(path, nullptr), quor::isReadOnlyFile(path) ? ReadOnly : Failed);
}

TEST_F(CalibrationFiles, WhatIsNoCalibrationOfThisEcuIsRefused) {
    const Calibration* const bound = &start();
    EXPECT_EQ(messageThrownBy<BadCalibration>([&] { open(std::string("VELMORA ")); }),
              "Failed to read file - size is too small to be a valid calibration file: buffer");
    // Nine bytes pass the size check that the eight above fail, and the lower-case start is
    // recognized too. Neither these bytes nor a session without items tell for which ECU they are.
    for (const std::vector<char>& bytes :
         {std::vector<char>{'v', 'e', 'l', 'm', 'o', 'r', 'a', ' ', 'V'}, file.toBytes()})
        EXPECT_EQ(messageThrownBy<BadCalibration>([&] { open(bytes); }),
                  "Failed to read ECU identity from \"buffer\"");
    EXPECT_EQ(messageThrownBy<IncorrectCalibration>([&] { open(std::string("<calibration/>")); }),
              "Incorrect Calibration: loading Unknown for TESTECU-1.20");
    // newFile() has already written the matching name and version. The identity in this further
    // item counts more, so the message names B-2.
    newFile().append(TID_ROOT).text(VID_LONG_VARSTR, String("{Name: B, Version: '2'}"));
    EXPECT_EQ(messageThrownBy<IncorrectCalibration>([&] { openFile(); }),
              "Incorrect Calibration: loading B-2 for TESTECU-1.20");
    // A file without a vendor is accepted, and so is "QUOR", which saving writes. The lower-case
    // spelling is refused.
    newFile().text(VID_VENDOR, String("quor"));
    EXPECT_EQ(messageThrownBy<CalibrationException>([&] { openFile(); }),
              "This file can't be opened by QUOR Varneth");
    // With this identity the same text as above is no longer refused for its ECU and fails at the
    // next check, that of its format.
    qin->identity.parseJsonText("{Any: 1}");
    EXPECT_EQ(messageThrownBy<BadCalibration>([&] { open(std::string("<calibration/>")); }),
              "This file does not appear to be a QUOR Varneth calibration file");
    EXPECT_EQ(qin->calibration(), bound);
}

TEST_F(CalibrationFiles, RegionsAreFilledByTheirAddresses) {
    addRegion("A", {0x90, 8});
    addRegion("B", {0x98, 8});
    addRegion("C", {0xFFF8, 16});
    // One item reaches across several regions. Its data cover 0x80 to 0x9C and its states just
    // 0x80 to 0x99. So 16 bytes lie before "A", "A" is filled completely, and "B" gets four bytes
    // but one state, which gives the message about the overrun.
    const ItemWriter root = newFile(), across = root.append(TID_REGION).number(VID_ADDRESS_32, 0x80);
    across.append(TID_DATA).data(counting(0x1C, 0));
    across.append(TID_STATE).data(counting(0x19, 1));
    root.append(TID_REGION)
        .number(VID_ADDRESS_32, 0x100)
        .number(VID_ADDRESS_EXTENSION, 1)
        .append(TID_DATA)
        .data(Bytes(16));
    // An item without data fills nothing, so the rest of "B" from 0x9C on is still reported as
    // missing.
    root.append(TID_REGION).number(VID_ADDRESS_32, 0x9C);
    // The byte 0xB0 on its own isn't valid UTF-8. Such notes are read as Latin-1, where it is the
    // degree sign.
    root.append(TID_NOTES).append(TID_DATA).data(std::string("12 \xB0"));
    EXPECT_THAT(
        openFile(),
        ElementsAre("Region #B unexpected state overrun (program error).",
                    "Region data missing (uninitialized) for address range [x9C..xA0). 4 bytes.",
                    "Region data missing (uninitialized) for address range [xFFF8..x00010008). 16 bytes.",
                    "Un-assigned (dropped) calibration data for address range [x80..x90). 16 bytes.",
                    "Un-assigned (dropped) calibration data for address range "
                    "[x0001000000000100..x0001000000000110). 16 bytes."));
    EXPECT_EQ(get({0x90, 8}), counting(8, 0x10));
    EXPECT_EQ(statesOf({0x90, 8}), counting(8, 0x11));
    // The region bytes are also the reference. 0x9B holds 0x1B, being 0x1B bytes after 0x80, and
    // the missing byte behind it reads as 0.
    EXPECT_EQ(calibration->readReferenceRaw({0x9B, 2}).raw, EcuRaw(0x1B, 2));
    EXPECT_EQ(calibration->notes(), "12 °");
}

TEST_F(CalibrationFiles, InOldFilesNamesGoBeforePositions) {
    for (const char* const name : {"A", "B", "C", "D"})
        addRegion(name, {2U * qin->table(Region::itemKind).count(), 2});
    const ItemWriter root = newFile();
    // These items have names but no addresses, so the regions can be found by name or by position
    // only.
    for (const auto& [name, data] : {std::pair<String, Bytes>{"B", {1, 2}},
                                     {"", {3, 4}},
                                     {"Renamed", {5}},
                                     {"A", {6, 7, 8}},
                                     {"Gone", {9}}})
        root.append(TID_REGION).text(VID_NAME, name).append(TID_DATA).data(data);
    EXPECT_THAT(
        openFile(),
        ElementsAre("Region not found in ECU definition: ()",
                    "Region #2 (Renamed) size in calibration file does not match size defined in QIN.",
                    "Region #0 (A) size in calibration file does not match size defined in QIN.",
                    "Region not found in ECU definition: (Gone)", "Region name mismatch (B vs A)",
                    "Region name mismatch (Renamed vs C)", "Region name mismatch (A vs D)",
                    "Region #3 size in calibration file does not match size defined in QIN."));
    // "A" and "B" are found by name. No item names "C" or "D", so they take the items at their
    // positions 2 and 3, "Renamed" and "A"; the data of "A" are used twice. Of three bytes the
    // last is dropped, and where one byte is given for two, the second is 0.
    const Bytes expected[] = {{6, 7}, {1, 2}, {5, 0}, {6, 7}};
    for (const Region& region : qin->items<Region>())
        EXPECT_EQ(get(region.wholeRange()), expected[region.index()]);
}

TEST_F(CalibrationFiles, LogMapsAreReadUpToTheFirstMismatch) {
    const LogMap& lambda = addLogMap("Lambda");
    // In each row one number differs from what a 2 x 3 log map needs, in the order in which the
    // parts are checked.
    const struct {
        size_t cells, states, targets;
        uint8_t type;
        size_t modifications;
        const char* what;
    } cases[] = {{40, 6, 24, 1, 24, "Data size"},
                 {48, 5, 24, 1, 24, "State size"},
                 {48, 6, 12, 1, 24, "Target size"},
                 {48, 6, 24, 9, 24, "Data type"},
                 {48, 6, 24, 1, 20, "Mod map size"}};
    for (const auto& each : cases) {
        const ItemWriter item = newFile().append(TID_LOG), modMap = item.append(TID_MOD_MAP);
        item.append(TID_DATA).data(Bytes(each.cells, 1));
        item.append(TID_STATE).data(Bytes(each.states, 1));
        modMap.append(TID_DATA).number(VID_DATA_TYPE, each.type).data(Bytes(each.targets, 1));
        modMap.append(TID_STATE).data(Bytes(each.modifications, 1));
        EXPECT_THAT(openFile(), ElementsAre(std::string("Log Map 0: ") + each.what +
                                            " in calibration file does not match ECU definition file."));
        // The bytes in the file are all 1, so a 0 shows that a part wasn't taken over. The states
        // are used once data and states both fit. The modifications come last, and no row gets
        // that far.
        EXPECT_EQ(calibration->getLogMapCell(lambda, 0, 0)->state, each.cells == 48 && each.states == 6);
        EXPECT_EQ(calibration->getLogMapModValue(lambda, 0, 0), 0U);
    }
}

TEST_F(CalibrationFiles, ALogMapTakesOverTheDataOfOneFromTheFile) {
    addMap("Fuel", 0, 2, 3);
    addMap("Other shape", 0x40, 3, 2);
    start();
    LogMap first(qin.get(), "Trim"), second(qin.get(), "trim"), elsewhere(qin.get(), "Gone");
    second.setSettings({.removeTimeMs = 1});
    for (const LogMap* const logMap : {&first, &second})
        calibration->setLogMapCell(*logMap, 0, 0, {.weight = logMap == &first ? 1 : 2});
    const std::string bytes = saved();
    // Returns the weight that a new log map finds and the number of log maps saved afterwards. The
    // file has two: a count of 2 means that the new one took the place of one of them, 3 that it
    // was added beside them.
    const auto weightFor = [&](const String& name, const String& uuid, LogMap::Settings settings) {
        // Asking changes the calibration, so each question starts again from the same file.
        open(bytes);
        LogMap asking(qin.get(), "New");
        asking.setOldNames({name});
        asking.uuid = uuid;
        asking.setSettings(settings);
        const int weight = calibration->getLogMapCell(asking, 0, 0)->weight;
        return std::pair(weight, int(VM5_getItemCount(savedFile(), TID_LOG)));
    };
    EXPECT_EQ(weightFor("Other", first.uuid, {}), std::pair(1, 2));
    // The UUID goes before the name: "Trim" and the settings would fit the first log map, but the
    // data of the second are found. Because its settings differ, it stays in the calibration and
    // the new one gets a copy.
    EXPECT_EQ(weightFor("Trim", second.uuid, {}), std::pair(2, 3));
    EXPECT_EQ(weightFor("TRIM", "", {}), std::pair(1, 2));
    EXPECT_EQ(weightFor("TRIM", "", {.removeTimeMs = 5}), std::pair(2, 3));
    // The base map at index 1 is 3 x 2 and not 2 x 3, so the cells don't fit although both UUID
    // and name match.
    EXPECT_EQ(weightFor("Trim", first.uuid, {.baseMapIndex = 1}), std::pair(0, 3));
    EXPECT_EQ(weightFor("Other", "", {}), std::pair(0, 3));
    // The log maps in the file refer to their base map by name. Without "Fuel" they are dropped,
    // and no message tells of it.
    qin->at<Map>(0)->setName("Renamed");
    EXPECT_THAT(open(bytes), IsEmpty());
    EXPECT_EQ(VM5_getItemCount(savedFile(), TID_LOG), 0U);
}

TEST_F(CalibrationFiles, CellsComeBackInRunsAlsoWhereTheirNumberIsAValue) {
    qin->fromA2l = true;
    qin->add<Option>("Points", DataRef{0, 2});
    Table& table = qin->add<Table>("Points", DataRef{0x1000, 1});
    // With sizeFromOption, `size` is the index of the option that holds the size, here that of
    // "Points", and not a number of cells.
    table.axis().setSettings(
        {.axisFlags = Axis::bitSet | Axis::sizeFromOption, .size = 0, .allocatedSize = 6000});
    start();
    set("Points", 5003);
    put(0x1000, Bytes(5000, 7));
    // State 0x40 marks a cell as missing even though a value was written. The cell before it, at
    // offset 5000, was not written at all and leaves a gap.
    put(0x1000 + 5001, {8}, 0x40);
    std::vector<uint32_t> runs;
    for (const ItemHandle run :
         ItemIterator(lastItem(childOf(savedFile(), TID_MISC_ITEMS), TID_DATA), TID_DATA))
        runs.push_back(getValueOr<uint32_t>(run, VID_SIZE_32, 0));
    // The two bytes of the option that gives the size come first. A run ends after 4096 cells, so
    // the 5000 sevens become 4096 and 904, and the gap starts another run for the single cell
    // behind it.
    EXPECT_THAT(runs, ElementsAre(2, 4096, 904, 1));
    const std::string digest = calibration->dataDigest();
    EXPECT_THAT(openFile(), IsEmpty());
    EXPECT_EQ(calibration->dataDigest(), digest);
    EXPECT_EQ(table.readRaw({4999}, nullptr).value, 7);
    EXPECT_EQ(calibration->memory().cells.at(0x1000).flags, 0x56);
    EXPECT_EQ(calibration->memory().cells.at(0x1000 + 5001).flags, 0);
}

TEST_F(CalibrationFiles, ACharacteristicsDigestIsThatOfItsLayout) {
    qin->fromA2l = true;
    Table& table = qin->add<Table>("Größe");
    // The extension is counted from bit 48 on, so the address is 2^48 + 16 = 281474976710672.
    // Elements of two bytes with one byte of padding are three apart, which puts the second at
    // 281474976710675.
    table.setStorage({.dataRef = {16, 2, 1}, .isSigned = true, .bitMask = 255, .elementPadding = 1});
    table.flags.readOnly = true;
    table.axis().setSettings({.size = 2, .tableOrParameterIndex = 0});
    table.setDynamicNameOption(addOption("Mode").index());
    qin->add<Parameter>("Input", DataRef{9, 1}).flags.excluded = true;
    const Characteristics characteristics(*qin);
    EXPECT_THAT(linesOfCommand(
                    {},
                    "printf '2\\nGröße\\n281474976710672:2:130:2:1:2:1:1:255\\nMode\\n0:1:129:2:0:1:0:0:0\\n"
                    "0:1\\n281474976710672:2\\n281474976710675:2\\n' | sha256sum"),
                ElementsAre(characteristics.definitionDigest(characteristics.all().back()) + "  -"));
}

TEST_F(CalibrationFiles, CellsThatMayMeanSomethingElseAreLeftOut) {
    qin->fromA2l = true;
    addOption("A");
    Option& second = addOption("B");
    start();
    put(0, {1, 2});
    const std::string bytes = saved();
    // Changes one detail of the saved file before it is opened. `run` is the first run of the last
    // characteristic, "B". The result starts with the values of "A" and "B", which were saved as 1
    // and 2: "10" means that "B" alone was dropped, "00" that the whole snapshot was.
    const auto openWith = [&](const std::function<void(ItemHandle header, ItemWriter run)>& change) {
        file.openBytes(bytes);
        const ItemHandle header = childOf(file.root(), TID_MISC_ITEMS);
        change(header, ItemWriter(childOf(lastItem(header, TID_DATA), TID_DATA)));
        const String messages = quor::join(openFile(), "|");
        return quor::toString(get({0})[0]) + quor::toString(get({1})[0]) + " " + messages;
    };
    const String invalid = "10 Characteristic snapshot ignored: invalid data for B.",
                 foreign = "00 Characteristic snapshot ignored: ECU definition does not match.";
    // Nine bytes are no whole number of cells of eight bytes, address 0 belongs to "A", and an
    // extension of 0x10000 has no room in the 16 bits above bit 48.
    EXPECT_EQ(openWith([](auto, auto run) { run.data(Bytes(9)); }), invalid);
    EXPECT_EQ(openWith([](auto, auto run) { run.number(VID_ADDRESS_32, 0); }), invalid);
    EXPECT_EQ(openWith([](auto, auto run) { run.number(VID_ADDRESS_EXTENSION, 0x10000); }), invalid);
    EXPECT_EQ(openWith([](auto header, auto) { ItemWriter(header).number(VID_SIZE_32, 2); }), foreign);
    // This and the last case change the definition for good and so have to stay at the end. The
    // last one shows that the snapshot as a whole is checked before its characteristics.
    EXPECT_EQ(openWith([&](auto, auto) { second.setSigned(false); }),
              "10 Characteristic snapshot ignored: definition of B does not match.");
    EXPECT_EQ(openWith([&](auto, auto) { qin->identity.setString("FileSha1", "f"); }), foreign);
}

TEST_F(CalibrationFiles, MoreCharacteristicsThanAnItemCanHaveGoIntoAnotherSnapshot) {
    qin->fromA2l = true;
    for (int index = 0; index < 65536; ++index) addOption(quor::toString(index));
    start();
    // These are the bytes of the last two options, so the end of the list must be found again
    // although it is spread over two snapshots.
    put(65534, {1, 2});
    EXPECT_EQ(VM5_getItemCount(savedFile(), TID_MISC_ITEMS), 2U);
    EXPECT_THAT(openFile(), IsEmpty());
    EXPECT_THAT(get({65534, 2}), ElementsAre(1, 2));
}

TEST_F(CalibrationFiles, CutFilesAreRefusedAndDamagedOnesSurvived) {
    startWithEverything();
    const std::string bytes = saved();
    // Goes through each proper prefix, from the empty one on. The assertion ends the test at the
    // first length that is accepted and prints it.
    for (size_t length = 0; length < bytes.size(); ++length)
        ASSERT_THROW(open(bytes.substr(0, length)), CalibrationException) << length;
    EXPECT_TRUE(survivesDamage(bytes, [&](const std::string& input) { open(input); }));
}

TEST_F(CalibrationFiles, ALogMapWhoseAxisHasShrunkKeepsItsCells) {
    addRegion("Flash", {0, 0x200});
    addOption("Columns");
    const LogMap& logMap = addLogMap("Lambda");
    qin->at<Map>(0)->axis(0).setSettings(
        {.axisFlags = Axis::bitSet | Axis::sizeFromOption, .size = 0, .allocatedSize = 4});
    start();
    set("Columns", 4);
    // Cell (3, 2) exists only as long as "Columns" is 4. After the change to 2 the map is smaller
    // than what was stored for it, and cell (1, 2) must still be found in its place.
    ASSERT_TRUE(calibration->setLogMapCell(logMap, 3, 2, {9, 9, 0}));
    ASSERT_TRUE(calibration->setLogMapCell(logMap, 1, 2, {1.5, 4, 0}));
    set("Columns", 2);
    EXPECT_THAT(open(saved()), IsEmpty());
    EXPECT_EQ(calibration->getLogMapCell(logMap, 1, 2)->weight, 4);
}

TEST_F(CalibrationFiles, EmptyRegionsAndPackagesAreSaved) {
    // Neither a region without name and bytes nor a package without any content may make the file
    // unreadable or get lost on the way.
    addRegion("", {0x100, 0});
    newFile().append(TID_QUOR_ECU_PACKAGE);
    openFile();
    EXPECT_THAT(open(saved()), IsEmpty());
    EXPECT_EQ(calibration->details().definitionPackages.size(), 1U);
}
