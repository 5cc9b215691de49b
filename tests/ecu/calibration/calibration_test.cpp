/*
 * Checks a calibration in memory: reading and writing bytes and their states, inside regions and
 * outside them, and what is announced when something changes. A test describes the memory in `qin`
 * first and then calls start(), after which put(), get() and statesOf() work on `calibration`.
 * Tests of announcements call listen() after that, since it connects to the signals of the current
 * calibration, and compare the lines gathered in `heard`. Digests and checksums are compared with
 * those of external programs, and random writes with a plain array that follows the same rules.
 */
#include "ecu/calibration/test_calibration.h"

#include <random>

#include "ecu/calibration/change_batch.h"
#include "ecu/python.h"
#include "framework/base/hex.h"
#include "framework/log_lines.h"
#include "support/thrown_message.h"

using namespace quorcom;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

class Calibrations : public testing::Test, protected TestCalibration {
  protected:
    /// Notes each signal, with the addresses that it reports.
    void listen() {
        // Makes a slot that adds one line for a signal: its name and then the start addresses in
        // the order reported. A write to 2 and then 1 in one batch gives "region 2 1". A signal
        // without ranges gives the bare name.
        const auto note = [this](const char* name) {
            return [this, name](const ICalibration::Changes& changes) {
                heard.push_back(name);
                for (const DataRef& range : changes) heard.back() += " " + std::to_string(range.address);
            };
        };
        calibration->regionValuesChanged.connect(note("region"));
        calibration->otherValuesChanged.connect(note("other"));
        calibration->valuesChanged.connect(note("values"));
        calibration->propertiesChanged.connect([this] { heard.push_back("properties"); });
    }
    // Hands over what was heard and empties the list, so that the next check sees later signals
    // only.
    std::vector<std::string> takeHeard() { return std::exchange(heard, {}); }

    std::vector<std::string> heard;
};

} // namespace

TEST_F(Calibrations, TheThreeStoresTreatStatesEachInTheirWay) {
    qin->fromA2l = true;
    addRegion("Flash", {0x100, 0x20});
    qin->add<Option>("In region", DataRef{0x110, 1});
    qin->add<Option>("In cell", DataRef{0x200, 1});
    start();
    // The four addresses are a region byte without an object, a region byte with an option, an
    // option outside the regions, and a byte that belongs to nothing.
    constexpr uint32_t image = 0x100, inRegion = 0x110, cell = 0x200, page = 0x300;
    // Each step writes its number with a state. The states afterwards are in the order of the addresses
    // above.
    const std::pair<ByteState, Bytes> steps[] = {
        {keepState, {0, 0, 0, 0}},       {0x23, {3, 3, 3, 0x23}},          {0x44, {0x44, 0x44, 0x44, 0x44}},
        {keepState, {0x44, 0x44, 4, 4}}, {0x81, {0x81, 0x81, 0x81, 0x81}}, {2, {0x81, 0x81, 0x81, 2}},
    };
    const auto each = [](auto ask) {
        return Bytes{ask(image)[0], ask(inRegion)[0], ask(cell)[0], ask(page)[0]};
    };
    const auto states = [&](uint32_t address) { return statesOf({address}); };
    EXPECT_THAT(each(states), ElementsAre(0, 0, 0x40, 0x40));
    uint8_t number = 0;
    for (const auto& [given, expected] : steps) {
        ++number;
        for (const uint32_t address : {image, inRegion, cell, page})
            EXPECT_TRUE(put(address, {number}, given));
        EXPECT_EQ(each(states), expected) << int(number);
    }
    // The locked bytes still have the number of the fifth step, although put() returned true for
    // the sixth.
    EXPECT_THAT(each([&](uint32_t address) { return get({address}); }), ElementsAre(5, 5, 5, 6));
}

TEST_F(Calibrations, WhatIsMissingHasNoValueAndTakesNoMemory) {
    qin->fromA2l = true;
    addRegion("Flash", {0x100, 0x10});
    // The first byte lies outside the region and is missing, the second lies in it. One missing
    // byte is enough to leave the option without a value.
    const Option& straddling = qin->add<Option>("Half in a cell", DataRef{0xFF, 2});
    addRegion("Unused", {0x400, 0x10}).setActive(false);
    start();
    EXPECT_EQ(straddling.readRaw({}, nullptr).value.tag, TaggedNumber::None);
    EXPECT_EQ(calibration->readRaw({0xFF, 2}).state, 0x40);
    put(0x100, {0x0F}, 3);
    // Raw values have their lowest byte at the first address. So 0xFF gets 0x11, and at 0x100 only
    // the upper half changes: 0x0F becomes 0xAF. The option reads the same two bytes with the
    // highest first, as 0x11AF.
    EXPECT_TRUE(calibration->writeRawMasked({0xFF, 2}, {0xA011, 2}, {0xF0FF, 2}, 2));
    EXPECT_EQ(straddling.readRaw({}, nullptr).value, 0x11AF);
    EXPECT_FALSE(calibration->readReferenceRaw({0xFF, 2}).isValid);

    // The range starts in the region and goes two bytes beyond its end. The call succeeds, but 3
    // and 4 are not stored, as the values and states below show.
    EXPECT_TRUE(put(0x10E, {1, 2, 3, 4}));
    EXPECT_EQ(calibration->readRaw({0x10E, 4}).value.size, 0);
    EXPECT_EQ(calibration->readRaw({0x10E, 4}).state, 0x40);
    EXPECT_FALSE(calibration->readReferenceRaw({0x10E, 4}).isValid);
    EXPECT_THAT(get({0x10E, 4}), ElementsAre(1, 2, 0, 0));
    EXPECT_THAT(statesOf({0x10E, 4}), ElementsAre(0, 0, 0x40, 0x40));
    // A raw value has at most eight bytes.
    EXPECT_THROW(calibration->readRaw({0x100, 9}), std::domain_error);

    // An inactive region counts as no region: its bytes are missing at first and can be written
    // like others outside.
    EXPECT_EQ(calibration->readRaw({0x400, 2}).state, 0x40);
    // Reading 64 KiB that were never written gives zeros and must not create pages for them.
    EXPECT_EQ(get({0x1000, 0x10000}), Bytes(0x10000));
    EXPECT_EQ(calibration->memory().pages.pageCount(), 0U);
    // The two bytes lie on both sides of 0x1000 and are still read as one value.
    EXPECT_TRUE(put(0xFFF, {7, 8}) && put(0x400, {9}));
    EXPECT_EQ(calibration->readRaw({0xFFF, 2}).value, EcuRaw(0x0807, 2));
}

TEST_F(Calibrations, AddressesOfOtherExtensionsAreOtherBytes) {
    addRegion("Flash", {0x100, 0x10});
    qin->add<Option>("Plain", DataRef{0x100, 1});
    qin->add<Option>("Extended", DataRef{0x100, 1, 1});
    Table& padded = qin->add<Table>("Padded");
    // Elements of one byte with three bytes of padding lie at 0x104, 0x108 and 0x10C. A range that
    // touches nothing but padding, such as 0x105 to 0x107, finds no object.
    padded.setStorage({.dataRef = {0x104, 1}, .elementPadding = 3});
    padded.axis().setSize(3);
    start();
    listen();
    // Extension 1 makes this another byte than 0x100 in "Flash". It is therefore announced as
    // "other", with the plain address 256, and the region byte stays 0.
    EXPECT_TRUE(put(0x100, {5}, keepState, 1));
    EXPECT_THAT(heard, ElementsAre("other 256", "values 256"));
    EXPECT_THAT(get({0x100}), ElementsAre(0));
    EXPECT_THAT(namesOf(calibration->objectsAt({0x100, 8, 1})), ElementsAre("Extended"));
    EXPECT_THAT(namesOf(calibration->objectsAt({0x100, 8})), ElementsAre("Plain", "Padded"));
    EXPECT_THAT(calibration->objectsAt({0x105, 3}), IsEmpty());
}

TEST_F(Calibrations, ListsObjectsThatAreModifiedOrInAState) {
    qin->fromA2l = true;
    addRegion("Checked", {0, 4}, Region::additiveLayout);
    // "Low" and "High" share one byte through their masks, "Sum" is the checksum byte of the first
    // region, and "Measured" is excluded.
    addRegion("Unchecked", {4, 4});
    for (const auto& [name, address, mask] : {std::tuple("Low", 0U, 0x0FU),
                                              {"High", 0U, 0xF0U},
                                              {"Sum", 3U, 0U},
                                              {"Last", 7U, 0U},
                                              {"Cell", 0x20U, 1U},
                                              {"Measured", 7U, 0U}})
        qin->add<Option>(name).setStorage({.dataRef = {address, 1}, .bitMask = mask});
    qin->find<Option>("Measured")->flags.excluded = true;
    // The 3 is the index of the option "Last", which gives the size of this table.
    qin->add<Table>("Sized by Last", DataRef{0x30, 1})
        .axis()
        .setSettings({.axisFlags = Axis::bitSet | Axis::sizeFromOption, .size = 3, .allocatedSize = 4});
    start();
    EXPECT_THAT(calibration->modifiedObjects(), IsEmpty());
    EXPECT_THAT(namesOf(calibration->objectsWithState(0x40)), ElementsAre("Cell", "Sized by Last"));
    // 0x10 changes the upper half of the byte, so just "High" is modified, while the state belongs
    // to the byte and applies to "Low" as well. The 9 goes into the checksum byte, which is why
    // "Sum" appears in neither list.
    put(0, {0x10, 0, 0, 9}, 5);
    put(7, {2});
    // "Cell" was missing before, so even a 0 modifies it. The table counts as modified because the
    // option for its size does.
    put(0x20, {0});
    EXPECT_THAT(namesOf(calibration->modifiedObjects()),
                ElementsAre("High", "Last", "Cell", "Sized by Last"));
    EXPECT_THAT(namesOf(calibration->objectsWithState(5)), ElementsAre("Low", "High"));
    put(0, {0});
    put(7, {0});
    // Writing with state 0x40 makes the cell missing again, which is the same as before the first
    // write.
    put(0x20, {0}, 0x40);
    EXPECT_THAT(calibration->modifiedObjects(), IsEmpty());
}

TEST_F(Calibrations, OtherProgramsAgreeOnDigestAndChecksums) {
    qin->fromA2l = true;
    qin->add<Option>("Cell", DataRef{0x1234, 2, 5});
    // This region has no checksum of its own. Its bytes are counted in the CRC of the next one,
    // which thus covers 0 to 397 and is stored at 398.
    addRegion("Continued", {0, 300}, Region::continuedLayout, 0);
    addRegion("CRC", {300, 100}, Region::crcLayout, 2);
    addRegion("Bytes", {400, 100}, Region::additiveLayout, 1);
    // With 101 bytes and a checksum of two, 99 bytes are left. They are added up as 49 words, and
    // the odd byte at 598 is left out.
    addRegion("Big words", {500, 101}, Region::additiveLayout, 2);
    addRegion("Little words", {601, 100}, Region::additiveLayout, 4).endianMode = quor::ByteOrder::Little;
    start();
    const std::string empty = calibration->dataDigest();
    std::minstd_rand random;
    for (uint32_t address = 0; address < 701; ++address) put(address, {uint8_t(random())});
    put(0x1235, {0xAB}, 0, 5);
    // State 0x40 makes this half of the option missing, so the digest covers the byte at 0x1235
    // only.
    put(0x1234, {1}, 0x40, 5);
    EXPECT_FALSE(calibration->checksumsValid());
    calibration->updateChecksums();
    EXPECT_TRUE(calibration->checksumsValid());

    Bytes all;
    for (const Region& region : qin->items<Region>())
        std::ranges::copy(get(region.wholeRange()), std::back_inserter(all));
    const TemporaryFolder folder;
    // Python works out each checksum again from the region bytes. It then writes the input of the
    // digest: the region bytes, followed by the key of the one cell present, with the extension
    // from bit 48 on, and its value in two bytes.
    EXPECT_THAT(linesOfPython("data = bytes.fromhex('" + quor::toHex(all) + R"(')
import binascii, struct
print(struct.pack('>H', binascii.crc_hqx(data[:398], 0xffff)) == data[398:400], sum(data[400:499]) % 256 == data[499],
      struct.pack('>H', sum(struct.unpack('>49H', data[500:598])) % 65536) == data[599:601],
      struct.pack('<I', sum(struct.unpack('<48H', data[601:697]))) == data[697:])
open('data', 'wb').write(data + struct.pack('<QH', 5 << 48 | 0x1235, 0xab)))",
                              folder),
                ElementsAre("True True True True"));
    EXPECT_EQ(calibration->dataDigest(), linesOfCommand(folder, "sha256sum data").at(0).substr(0, 64));
    EXPECT_NE(calibration->dataDigest(), empty);

    const LogLines log;
    qin->at<Region>(2)->layoutMode = 4;
    qin->at<Region>(4)->layoutMode = Region::crcLayout;
    // None of these indices has a checksum that can be calculated. The four calls leave three
    // messages.
    for (const int index : {-1, 0, 2, 4}) EXPECT_FALSE(calibration->regionChecksum(index));
    EXPECT_THAT(log.lines, ElementsAre(HasSubstr("RegionChecksumSequence: Invalid region index"),
                                       HasSubstr("Region does not have a checksum"),
                                       HasSubstr("Checksum type not handled")));
}

TEST_F(Calibrations, BatchesAreAnnouncedOnceAndChangesMadeMeanwhileAtOnce) {
    addRegion("Flash", {0, 16});
    start();
    listen();
    const uint64_t counted = calibration->changeCounter();
    // The exception leaves the outer batch early, and the changes must be announced all the same.
    // The end of the inner batch announces nothing, and the second write of the same value to
    // address 1 isn't counted.
    EXPECT_THROW(
        {
            const ChangeBatch outer(*calibration);
            {
                const ChangeBatch inner(*calibration);
                put(99, {1});
                put(2, {1});
                put(1, {1});
                put(1, {1});
            }
            EXPECT_THAT(heard, IsEmpty());
            EXPECT_EQ(calibration->changeCounter(), counted + 3);
            throw std::runtime_error("");
        },
        std::runtime_error);
    // Changes in regions are announced before others, though 99 was written first. Within a signal
    // the addresses keep the order of the writes.
    EXPECT_THAT(takeHeard(), ElementsAre("region 2 1", "values 2 1", "other 99", "values 99"));

    // The receiver writes while a change is being announced. That second change is announced at
    // once, and since receivers are told before the signals, 5 is heard before 4. It watches
    // address 4 alone, so its own write doesn't call it again.
    NotificationReceiver follower([&] { put(5, get({4})); });
    follower.setService(calibration->notificationService());
    follower.watchRange({4});
    put(4, {8});
    EXPECT_THAT(takeHeard(), ElementsAre("region 5", "values 5", "region 4", "values 4"));
    calibration->announceAllValues();
    EXPECT_THAT(takeHeard(), ElementsAre("region 0", "values 0"));

    // Gives up the test's reference to the calibration in the middle of its own announcement. This
    // must not crash, and no signal follows.
    follower.callback = [&] { calibration.reset(); };
    put(4, {9});
    EXPECT_THAT(heard, IsEmpty());
}

TEST_F(Calibrations, RandomWritesMatchAPlainArrayAndEachWatcherIsToldOnce) {
    constexpr uint32_t regionSize = 64, size = 3 * regionSize;
    for (uint32_t start = 0; start < size; start += regionSize)
        addRegion(quor::toString(start), {start, regionSize});
    start();
    std::minstd_rand random;
    // Gives a range of 1 to 12 bytes that stays within one region: the length is limited by what
    // is left up to the next multiple of 64.
    const auto anyRange = [&] {
        const auto address = uint32_t(random() % size);
        return DataRef{address, uint32_t(1 + random() % std::min(12U, regionSize - address % regionSize))};
    };
    struct Watcher {
        DataRef range;
        int told = 0, due = 0;
        NotificationReceiver receiver{[this] { ++told; }};
    };
    std::array<Watcher, 20> watchers;
    for (Watcher& watcher : watchers) {
        watcher.receiver.setService(calibration->notificationService());
        watcher.receiver.watchRange(watcher.range = anyRange());
    }
    Bytes bytes(size), states(size);
    for (int round = 0; round < 500; ++round) {
        std::vector<DataRef> changed;
        // The batch lasts until the end of the round, so the receivers are told after the checks
        // below. `told` is therefore compared with what earlier rounds made due.
        const ChangeBatch batch(*calibration);
        for (auto writes = random() % 5; writes > 0; --writes) {
            const DataRef range = anyRange();
            const auto before = std::pair(bytes, states);
            Bytes values, given;
            for (uint32_t address = range.address; address < range.endKey(); ++address) {
                values.push_back(random() % 2);
                // Two of three states are keepState and a few are 0x81. A byte locked that way
                // keeps its value and state in the model, as the line below shows, and the
                // calibration must do the same.
                given.push_back(random() % 3 != 0 ? keepState : random() % 50 == 0 ? 0x81 : random() % 3);
                if (states[address] & 0x80) continue;
                bytes[address] = values.back();
                if (given.back() != keepState) states[address] = given.back();
            }
            ASSERT_TRUE(calibration->writeBytes(range, values, given));
            // A write that changes at least one value or state counts with its whole range, also
            // for watchers of bytes that stayed the same.
            if (before != std::pair(bytes, states)) changed.push_back(range);
        }
        for (Watcher& watcher : watchers) {
            ASSERT_EQ(watcher.told, watcher.due);
            // Adds one at most, however many of the changed ranges overlap: a batch tells a
            // watcher once.
            watcher.due += std::ranges::any_of(
                changed, [&](const DataRef& range) { return range.overlaps(watcher.range); });
        }
    }
    // The second pass repeats the comparison after saving and opening, so the states have to
    // survive that too.
    for (const bool isReloaded : {false, true}) {
        if (isReloaded) EXPECT_THAT(open(saved()), IsEmpty());
        for (uint32_t address = 0; address < size; ++address)
            ASSERT_EQ(std::pair(get({address})[0], statesOf({address})[0]),
                      std::pair(bytes[address], states[address]));
    }
}

TEST_F(Calibrations, TextsAndSettingsAreAnnouncedOnlyWhenTheyChange) {
    start();
    listen();
    // The second time sets the same values again and must not be heard. setNotes() still returns
    // true then, while setValue() tells whether something changed.
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(calibration->setNotes("Wet"));
        EXPECT_EQ(calibration->setValue("gear", 3), time == 0);
        EXPECT_FALSE(calibration->setValue("none", {}));
        calibration->setUserScalarText("psi");
        calibration->setOutputName("O1", "Fan");
        calibration->removeOutputName("O2");
    }
    // Notes and values are announced as properties. The text for user scalars and the output names
    // count as changed values, without addresses.
    EXPECT_THAT(takeHeard(), ElementsAre("properties", "properties", "region", "values", "region", "values"));
    calibration->setOutputName("O2", "Pump");
    // A new text for O1 leaves it in its place before O2.
    calibration->setOutputName("O1", "Lamp");
    EXPECT_EQ(calibration->outputNameAt(0), ICalibration::OutputName("O1", "Lamp"));
    EXPECT_EQ(calibration->outputNameAt(2), ICalibration::OutputName());
    calibration->removeOutputName("O1");
    EXPECT_EQ(calibration->outputName("O2") + calibration->outputName("O1"), "Pump");
    takeHeard();
    calibration->clearOutputNames();
    calibration->clearOutputNames();
    // An empty value removes the entry, so the default given to getValue() is returned afterwards.
    EXPECT_TRUE(calibration->setValue("gear", {}));
    EXPECT_EQ(calibration->getValue("gear", 7), 7);
    EXPECT_THAT(heard, ElementsAre("region", "values", "properties"));
}

TEST_F(Calibrations, ObserversHearOfRawReads) {
    struct Observer final : ReadObserver {
        void onRead(const DataRef&, bool isInRegion) override { reads += isInRegion ? 'r' : 'o'; }
        std::string reads;
    } observer;
    addRegion("Flash", {0, 4});
    start();
    calibration->addReadObserver(observer);
    // Adding the same observer again has no effect: each read is reported once, and removing it
    // once is enough.
    calibration->addReadObserver(observer);
    calibration->readRaw({3});
    calibration->readRaw({4});
    calibration->removeReadObserver(observer);
    calibration->readRaw({3});
    EXPECT_EQ(observer.reads, "ro");
}

TEST_F(Calibrations, KeepsTheCellsOfLogMaps) {
    addMap("Fuel", 0, 4, 3);
    addMap("Wanted", 0x100, 4, 3);
    qin->add<Parameter>("Lambda", DataRef{0x200, 1});
    LogMap &own = qin->add<LogMap>("Own"), &mapped = qin->add<LogMap>("Mapped"),
           &lost = qin->add<LogMap>("Lost");
    own.setSettings({.logParameterIndex = 0});
    mapped.setAttribute("target_map", "Wanted");
    // There is no map with index 9, so this log map has no shape and no cells.
    lost.setSettings({.baseMapIndex = 9});
    start();
    calibration->logMapCellChanged.connect([&](const LogMap* logMap, int first, int second) {
        heard.push_back(logMap->name().toUtf8() + " " + std::to_string(first) + " " + std::to_string(second));
    });
    EXPECT_TRUE(calibration->setLogMapCell(own, 3, 2, {1.5, 4, 2}));
    // This write changes nothing but the weight. It is stored, but it isn't announced: the three
    // writes to this cell make two entries in `heard`.
    EXPECT_TRUE(calibration->setLogMapCell(own, 3, 2, {1.5, 9, 2}));
    EXPECT_EQ(calibration->getLogMapCell(own, 3, 2)->weight, 9);
    EXPECT_TRUE(calibration->setLogMapCell(own, 3, 2, {2.5, 1, keepState}));
    EXPECT_EQ(own.readRaw({3, 2}, nullptr).state, 2);
    EXPECT_TRUE(calibration->setLogMapTarget(own, 0, 1, int64_t(-2)) &&
                calibration->setLogMapModValue(own, 1, 0, 77));
    EXPECT_EQ(calibration->getLogMapTarget(own, 0, 1)->tag, TaggedNumber::Int16);
    EXPECT_EQ(calibration->getLogMapTarget(own, 0, 1), -2);
    EXPECT_EQ(calibration->getLogMapModValue(own, 1, 0), 77U);
    // For a map of 4 x 3 these are the first positions beyond each axis and one before the start.
    for (const auto& [first, second] : {std::pair(4, 0), {0, 3}, {-1, 0}})
        EXPECT_FALSE(calibration->getLogMapCell(own, first, second));
    EXPECT_FALSE(calibration->setLogMapCell(lost, 0, 0, {}));
    EXPECT_EQ(messageThrownBy<quor::Exception>([&] { calibration->getLogMapTarget(mapped, 0, 0); }),
              "getLogMapTarget not supported for mapped logmaps");
    EXPECT_THROW(calibration->setLogMapTarget(mapped, 0, 0, 1), quor::Exception);
    // The lock applies to the cells of log maps too, and setLogMapCell() then returns false. Each
    // log map is announced once, even the one without cells, with -1 for both positions because no
    // single cell is meant.
    calibration->setAllStates(0x80);
    EXPECT_FALSE(calibration->setLogMapCell(own, 3, 2, {}));
    EXPECT_THAT(heard, ElementsAre("Own 3 2", "Own 3 2", "Own 0 1", "Own 1 0", "Own -1 -1", "Mapped -1 -1",
                                   "Lost -1 -1"));
}

TEST_F(Calibrations, AllStatesAreSetButCellsStayMissing) {
    qin->fromA2l = true;
    addRegion("Flash", {0, 2});
    qin->add<Option>("Cells", DataRef{8, 2});
    start();
    // The first of the two cells is missing because of 0x40, the second is locked by 0x80.
    calibration->writeBytes({8, 2}, Bytes{1, 2}, Bytes{0x41, 0x81});
    listen();
    calibration->setAllStates(6);
    EXPECT_THAT(statesOf({0, 2}), ElementsAre(6, 6));
    // The missing cell keeps its 0x40 beside the new state, or it would seem to have a value. The
    // lock of the other one is replaced.
    EXPECT_THAT(statesOf({8, 2}), ElementsAre(0x46, 6));
    EXPECT_THAT(heard, ElementsAre("region 0 8", "values 0 8"));
}

TEST_F(Calibrations, WorksWithoutADefinition) {
    // Without a definition there is no memory to write to and nothing to save, so both fail. The
    // checksums count as valid because there are none.
    calibration = new Calibration(nullptr);
    EXPECT_FALSE(put(0, {1}));
    EXPECT_THAT(calibration->clone()->modifiedObjects(), IsEmpty());
    EXPECT_TRUE(calibration->checksumsValid());
    quor::StdStringStream file;
    EXPECT_EQ(calibration->saveToBuffer(file, nullptr), ICalibration::SaveStatus::Failed);
}

TEST_F(Calibrations, ResetsUserScalarsThatFollowNoOption) {
    addRegion("Flash", {0, 4});
    UserScalar &fixed = qin->add<UserScalar>(), &following = qin->add<UserScalar>();
    fixed.defineLegacy("Miles", "mph", 0.625, 1, true);
    // The scale is the value of the option "Gain", the offset a fixed 5.
    following.setSettings({.scale = {.optionIndex = addOption("Gain").index()}, .offset = {5}});
    start().resetUserScalars();
    set("Gain", 3);
    // The fixed factor 0.625 is back to 1. The scale that follows the option stays, but the offset
    // is reset: 8 * 3 = 24 and not 29.
    EXPECT_EQ(fixed.convertForward(8, {}, nullptr), 8);
    EXPECT_EQ(following.convertForward(8, {}, nullptr), 24);
}
