/*
 * Pins down the bytes exchanged with a display and the rules for reading model and version out of
 * device records and firmware file names. Most cases compare a literal with the encoded or decoded
 * value; the last one writes files into the firmware folder and checks which are listed for a
 * model, and in which order.
 */
#include "devices/display_commands.h"

#include <gtest/gtest.h>

#include "devices/device_clock.h"
#include "devices/display_error.h"
#include "devices/driver_info.h"
#include "devices/firmware_file.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"

using namespace Display;

TEST(DisplayRecords, TheClockIsPackedDecimal) {
    // Each pair of decimal digits fills the two halves of a byte, so 51 becomes 0x51 and not 0x33.
    // The year goes last and loses its century: 2026 becomes 0x26.
    EXPECT_EQ(encodeClockBcd({51, 9, 17, 16, 12, 2026}), (ClockStamp{0x51, 0x09, 0x17, 0x16, 0x12, 0x26}));
    EXPECT_EQ(encodeClockBcd({.year = 2000})[5], 0x00);
    EXPECT_EQ(encodeClockBcd({.year = 2099})[5], 0x99);
}

TEST(DisplayRecords, ACommandHasTwentyBytes) {
    // Four bytes of opcode, twelve of arguments and four of length, with the lowest byte first.
    // The explicit 20 keeps the literal from ending at its first zero.
    EXPECT_EQ((Command{Opcode::TrackDatabase, {1, 2}, 0x01020304}.encode()),
              std::string("\x12\0\0\0\1\2\0\0\0\0\0\0\0\0\0\0\4\3\2\1", 20));
}

TEST(DisplayRecords, TheVersionStandsBehindTheModelOrApart) {
    // A version at the end of the identifier wins over the separate one, so 09V09 is ignored. The
    // v2 of "KLX JW-7v2" doesn't have that form and stays in the name, and trailing question marks
    // are dropped.
    const struct {
        const char *identifier, *apart, *model, *version;
    } cases[] = {{"JW602V15", "", "JW6", "02V15"},
                 {"JW6 02V15  ", "09V09", "JW6", "02V15"},
                 {"KLX JW-7v2", "03V01", "KLX JW-7v2", "03V01"},
                 {"Harvan France Wheel01V00", "", "Harvan France Wheel", "01V00"},
                 {"JW24?????", "", "JW24", ""},
                 {"JW24", "", "JW24", ""}};
    for (const auto& each : cases) {
        const auto info = DeviceInfo::decode(fixedText(each.identifier, 24) + fixedText(each.apart, 22));
        EXPECT_EQ(info.model, each.model);
        EXPECT_EQ(info.firmware ? info.firmware->text : "", each.version) << each.identifier;
    }
    // A record has 24 + 22 = 46 bytes, so 45 are one too few.
    EXPECT_THROW(DeviceInfo::decode(std::string(45, 'x')), Error);
}

TEST(DisplayRecords, AnErrorWithoutTextHasThatOfItsCode) {
    EXPECT_EQ(Error(Error::Code::NotOpen).message(), "Driver is not open");
    EXPECT_EQ(Error(Error::Code::NotOpen, "Unplugged").message(), "Unplugged");
    for (const int code : {-1, 10}) EXPECT_EQ(Error(Error::Code(code)).message(), "Unknown error");
}

TEST(FirmwareFiles, TellNameAndVersion) {
    // The last five characters before .bin are the version's place: "firmware" leaves "fir" even
    // though "mware" is no version. A path without a folder or with .BIN gives nothing.
    const struct {
        const char *path, *name, *version;
    } cases[] = {{"/a/ABCD_3a123.bin", "ABCD", "3a123"}, {"/a/SHORT.bin", "SHORT.bin", ""},
                 {"/a/ABCD_3a123.BIN", "", ""},          {"ABCD.bin", "", ""},
                 {"/a/firmware.bin", "fir", ""},         {"C:\\x\\__02V15.bin", "", "02V15"}};
    for (const auto& each : cases) {
        const FirmwareFileInfo file{quor::String(each.path)};
        EXPECT_EQ(file.name, each.name) << each.path;
        EXPECT_EQ(file.version ? file.version->text : "", each.version) << each.path;
    }
}

TEST(FirmwareFiles, AreListedNewestFirst) {
    // The last three would lead the list by version, but fail on prefix, applet name or extension.
    // JW-latest has no version and therefore comes last.
    for (const char* name : {"JW-02.09.bin", "JW-02.10.bin", "JW7-02X10.bin", "JW-latest.bin", "JW-01X99.bin",
                             "UX-09V00.bin", "JW-OBDII_Applet-09V00.bin", "JW-09V00.txt"})
        quor::writeFileBytes(quor::appendPath(firmwareFolder(), name), "x");
    std::string listed;
    for (const auto& file : listFirmwareFiles(*findDriverInfoByName("KLX JW-5")))
        listed += quor::fileStem(file.path).toUtf8() + ' ';
    EXPECT_EQ(listed, "JW7-02X10 JW-02.10 JW-02.09 JW-01X99 JW-latest ");
    EXPECT_TRUE(listFirmwareFiles(*findDriverInfoByName("JW6")).empty());
}
