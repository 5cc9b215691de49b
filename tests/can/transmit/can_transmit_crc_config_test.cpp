/*
 * Checks the table of known CRCs against an independent calculation, and then how CRC and counter
 * signals are configured. A CanTransmitCrcConfig works as a draft: it reads a signal, collects
 * changes to the place, the definition and the presets, and writes them in one undo step when
 * apply() is called. The tests therefore change a draft, apply it or expect a refusal, and read
 * the result back from the signal and the preset list. Two CRC signals in one message show what a
 * shared preset does to the other signal.
 */
#include "can/transmit/can_transmit_crc_config.h"

#include <boost/crc.hpp>

#include "can/transmit/known_crcs.h"
#include "can/transmit/transmit_setup.h"

using quor::CanEndian;
using testing::ElementsAre;

namespace {

// Boost needs the width when the code is compiled, while the table holds it as a number. The
// caller therefore picks one of the instances through a map from width to function.
template <size_t Width>
uint64_t checkValueOf(const KnownCrc& known) {
    boost::crc_basic<Width> crc(known.polynomial, known.initialValue, known.xorOut, known.reflectInput,
                                known.reflectOutput);
    crc.process_bytes("123456789", 9);
    return crc.checksum();
}

TEST(KnownCrcs, GiveTheirPublishedCheckValues) {
    // These values stand in the order of knownCrcs(), because the loop pairs them by position. A
    // CRC added in the middle of that table needs its value at the same place here.
    const uint64_t published[] = {0xF4,
                                  0x4B,
                                  0xDF,
                                  0xA1,
                                  0x29B1,
                                  0x31C3,
                                  0x2189,
                                  0x906E,
                                  0xE5CC,
                                  0xD64E,
                                  0xBB3D,
                                  0x4B37,
                                  0xB4C8,
                                  0xCBF43926,
                                  0x0376E6E7,
                                  0xFC891918,
                                  0xE3069283,
                                  0x6C40DF5F0B497347,
                                  0x995DC9BBDF1939FA};
    // A known CRC of another width makes at() throw, so it can't go unchecked.
    const std::map<int, uint64_t (*)(const KnownCrc&)> byWidth = {
        {8, checkValueOf<8>}, {16, checkValueOf<16>}, {32, checkValueOf<32>}, {64, checkValueOf<64>}};
    ASSERT_EQ(knownCrcs().size(), std::size(published));
    for (int place = 0; const KnownCrc& known : knownCrcs()) {
        EXPECT_EQ(byWidth.at(known.width)(known), published[place]) << known.name;
        // The definition gets a pad byte that belongs to no known CRC, and the search must still
        // return the same index. The place moves on here, after both checks have used it.
        EXPECT_EQ(findKnownCrc(known.width, known.appliedTo({.padByte = 3})), place++);
    }
    EXPECT_FALSE(findKnownCrc(16, {}));
}

class CanTransmitCrcConfigs : public testing::Test, protected TransmitSetup {
  protected:
    // The index -1 appends, so the two CRC signals have the indexes 0 and 1.
    CanTransmitCrcConfigs() {
        addMessage().addSignal(-1, Type::Crc);
        message().addSignal(-1, Type::Crc);
    }

    CanTransmitSignal crc(int index = 0) const { return message().signalAt(index); }
    // Adding a preset also selects it in the draft, so the polynomial goes to the new preset and
    // the signal uses it after apply().
    void givePreset(int index, const char* name, uint64_t polynomial) {
        CanTransmitCrcConfig config(crc(index));
        config.addPreset(name);
        config.definition().polynomial = polynomial;
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { config.apply(); }));
    }
    std::vector<quor::String> presetNames() const {
        std::vector<quor::String> names;
        for (const Item& preset : listCrcPresets(*setup)) names.push_back(preset->getString(VID_NAME));
        return names;
    }
};

TEST_F(CanTransmitCrcConfigs, ResolveRangesByOneRule) {
    struct Case {
        CanTransmitCrcRange range;
        std::vector<int> bytes;
        bool passesCheck;
    };
    // In a frame of 8 bytes, negative positions count from the end, the end itself is not
    // included, and an end of 0 means the frame length. So {-2, 0} is 6 to 8 and gives the bytes 6
    // and 7, while {2, -4} is 2 to 4. A range that leaves the frame is cut for the byte list but
    // fails the check: {-9, 1} starts at -1 and gives byte 0. The extreme numbers must give no
    // bytes instead of overflowing.
    const Case cases[] = {{{-2, 0}, {6, 7}, true},
                          {{2, -4}, {2, 3}, true},
                          {{2, 2}, {}, true},
                          {{6, 9}, {6, 7}, false},
                          {{-9, 1}, {0}, false},
                          {{3, 2}, {}, false},
                          {{INT32_MAX, INT32_MIN}, {}, false}};
    for (const auto& [range, bytes, passesCheck] : cases) {
        EXPECT_EQ(crcRangeBytes(range, 8), bytes);
        edit([&] { CanTransmitCrcDefinition{.ranges = {range}}.write(*crc().item()); });
        EXPECT_EQ(crc().isCrcValid(), passesCheck) << range.start;
        // Made after the range is written, because the draft has to read it from the signal.
        CanTransmitCrcConfig config(crc());
        // The range {2, 2} covers no bytes. The check of the signal accepts it, but apply()
        // refuses it.
        if (passesCheck && !bytes.empty())
            EXPECT_NO_THROW(config.apply());
        else
            EXPECT_EQ(refusalOf([&] { config.apply(); }), config.invalidText()) << range.start;
    }
}

TEST_F(CanTransmitCrcConfigs, RefuseWhatDoesNotFit) {
    CanTransmitCrcConfig config(crc());
    const auto refusal = [&] { return refusalOf([&] { config.apply(); }); };
    // A new CRC signal has 8 bits, and 0x107 needs nine.
    config.definition().polynomial = 0x107;
    EXPECT_EQ(refusal(), config.invalidText());
    // In big endian order the start bit is the highest bit of the signal. From bit 56, the lowest
    // of byte 7, the other seven bits would lie in byte 8. The polynomial is still too wide, so
    // this also shows that the place is checked first.
    config.place = {8, 56, CanEndian::Big};
    EXPECT_EQ(refusal(), "Signal does not fit within the message DLC");
    config.place.width = 65;
    EXPECT_EQ(refusal(), "Signal width must be between 1 and 64 bits");
    // Bit 7 is the highest bit of byte 0, so 64 bits from there fill the frame exactly. The
    // polynomial now fits as well.
    config.place = {64, 7, CanEndian::Big};
    config.definition().xorOut = ~0ull;
    config.apply();
    EXPECT_TRUE(crc().isCrcValid());
    // The signal still fits into the frame, but the 64 bits of xorOut no longer fit into a CRC of
    // 63 bits.
    crc().setBitLength(63);
    EXPECT_FALSE(crc().isCrcValid());

    const CanTransmitSignal aligned = addMessage(Format::ByteAligned).addSignal();
    EXPECT_EQ(refusalOf([&] { CanTransmitCrcConfig(aligned).apply(); }),
              "Counter and CRC signals require DBC CAN format");
    EXPECT_EQ(refusalOf([&] { configureCounter(aligned, {}, "A"); }),
              "Counter signals require DBC CAN format");
}

TEST_F(CanTransmitCrcConfigs, WriteOnlyTheSelectedProfile) {
    givePreset(0, "A", 0x1D);
    givePreset(1, "B", 0x2F);
    CanTransmitCrcConfig config(crc());
    EXPECT_EQ(config.profile(), 0);
    // The new name stays in the draft. The two calls of addPreset() below see it: C is taken,
    // while A is free again.
    config.renamePreset("C");
    config.definition().polynomial = 1;
    EXPECT_EQ(refusalOf([&] { config.addPreset("C"); }), "A CRC preset with that name already exists");
    config.addPreset("A");
    // The first preset would still have the name "A".
    EXPECT_EQ(refusalOf([&] { config.apply(); }), config.invalidText());
    // Leaves the changes to the other profiles in the draft, where apply() ignores them.
    config.selectProfile(1);
    EXPECT_NE(refusalOf([&] { config.renamePreset("A"); }), "");
    // A preset may take its own name in another case.
    config.renamePreset("b");
    config.definition().ranges = {{1, 0}, {0, 1}};
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { config.apply(); }));
    EXPECT_EQ(lastStep(), "Configure CAN transmit CRC");
    // Neither the name C nor the second A was written, and the first preset keeps its polynomial.
    EXPECT_THAT(presetNames(), ElementsAre("A", "b"));
    EXPECT_EQ(CanTransmitCrcDefinition::read(*listCrcPresets(*setup)[0]).polynomial, 0x1Du);
    // Signal 0 has moved to the second preset, and signal 1 used it already. Both see the new
    // ranges, though the draft belonged to signal 0.
    for (const int index : {0, 1})
        EXPECT_EQ(CanTransmitCrcDefinition::of(crc(index)),
                  (CanTransmitCrcDefinition{.polynomial = 0x2F, .ranges = {{1, 0}, {0, 1}}}));
}

TEST_F(CanTransmitCrcConfigs, RefuseNamesThatWouldBeCutToAnotherOne) {
    const std::string longest(253, 'a');
    givePreset(0, longest.c_str(), 0x1D);
    CanTransmitCrcConfig config(crc(1));
    // With 254 characters the name differs from the existing one just in its last character, so
    // cutting that off would make two presets with one name.
    config.addPreset(longest + "2");
    EXPECT_EQ(refusalOf([&] { config.apply(); }), config.invalidText());
}

TEST_F(CanTransmitCrcConfigs, LeaveTheValuesOfARemovedPresetWithTheSignal) {
    givePreset(0, "A", 0x1D);
    CanTransmitCrcConfig other(crc(1));
    // Selecting the preset in a draft doesn't make this signal its user. Signal 0 is, and so the
    // removal is refused.
    other.selectProfile(0);
    EXPECT_THAT(refusalOf([&] { other.removePreset(); }).toUtf8(),
                testing::StartsWith("This preset is used by another signal."));
    CanTransmitCrcConfig config(crc());
    config.removePreset();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { config.apply(); }));
    EXPECT_THAT(presetNames(), ElementsAre());
    // The signal took over the values of the preset, so it sends the same CRC as before.
    EXPECT_EQ(CanTransmitCrcDefinition::of(crc()).polynomial, 0x1Du);
    EXPECT_TRUE(crc().isCrcValid());
    // Ranges of a preset can't be used when the signal has no preset.
    edit([&] { crc().item()->insertValueT<bool>(VID_CRC_USE_PRESET_RANGES, true); });
    EXPECT_FALSE(crc().isCrcValid());
}

TEST_F(CanTransmitCrcConfigs, GiveACounterItsWidthAlsoBehindAFloat) {
    const CanTransmitMsg frame = addMessage();
    frame.addSignal().setDbcDataType(CanDataType::Float);
    // A signal that is added behind another one can take over its data type. Four bits are no
    // valid length for a float, so the counter must not stay one.
    const CanTransmitSignal counter = frame.addSpecialSignal(0, Type::Counter);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { configureCounter(counter, {4, 32}, ""); }));
    EXPECT_EQ(counter.bitLength(), 4);
    EXPECT_TRUE(counter.isPlacementValid());
}

TEST_F(CanTransmitCrcConfigs, ShareCountersByName) {
    for (const char* name : {"b ", "", "a", "b "}) {
        const CanTransmitSignal counter = addMessage(Format::Dbc, 1).addSignal(-1, Type::Counter);
        // The bits 60 to 63 are the last ones of the frame, so the counter just fits.
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { configureCounter(counter, {4, 60}, name); }));
        EXPECT_EQ(counter.summary(), "bit 60, 4 bits, Counter, LE");
    }
    // The names come sorted and without duplicates, and the space at the end of a name is kept.
    EXPECT_THAT(listCounterNames(*setup), ElementsAre("a", "b "));
}

} // namespace
