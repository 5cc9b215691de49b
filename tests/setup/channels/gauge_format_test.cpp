/*
 * Checks how gauge format texts turn values into text, how faulty ones are explained, and what a
 * setup keeps of them. The first tests walk through tables of cases and need no setup. The later
 * ones use a setup, because a format text can also be a placeholder that is filled in from a
 * channel, and because faults found in a stored gauge are reported to the setup check.
 */
#include "setup/channels/gauge_format.h"

#include <gtest/gtest.h>

#include "setup/channels/channel_setup.h"
#include "setup/channels/gauge_format_text.h"
#include "setup/model/setup_check_model.h"
#include "widgets/properties/property_errors.h"

using quor::String;

namespace {

// The value goes through formatSeconds(), so the time formats read it as seconds, while the
// numeric ones show it as it is.
struct FormatCase {
    const char* text;
    double value;
    const char* expected;
};

// A final 5 or 0 sets the rounding step: "9.5" shows 3.3 as 3.5, "95" shows 128 as 130 and "900"
// shows 260 as 300. Rounding comes before the split into minutes, so 59.9996 gives "1:00.000". A
// lone "S" shows all 330 seconds, whereas "Ms" splits them into 5:30. The faulty "9-9" still gives
// a number, with six decimals.
constexpr FormatCase formatCases[] = {
    {"", 3.6, "4"},
    {"9.9", 3.14, "3.1"},
    {"9.5", 3.3, "3.5"},
    {"9.5", 3.8, "4.0"},
    {"9.95", 2.531, "2.55"},
    {"90", 127, "130"},
    {"900", 260, "300"},
    {"95", 128, "130"},
    {"#99", 7, "07"},
    {"999.99", -1.005, "-001.00"},
    {"-9", 4, "+4"},
    {"9", -0.2, "-0"},
    {"9.9", 1e17, "100000000000000000.0"},
    {"X99", 255, "0xff"},
    {"x", -1, "0xffffffff"},
    {"Bxyz", 5, "BINARY"},
    {"HMs", 43509, "12:05:09"},
    {"hM", 43200 + 3900, " 1:05"},
    {"hM", 60, "12:01"},
    {"Ms", 330, "5:30"},
    {"MS", 330, "5330"},
    {"S", 330, "330"},
    {"msfff", 59.9996, "1:00.000"},
    {"Hsf", -3661.25, "-01:01:01.2"},
    {"vs", 1, "Serial number 25xxx"},
    {"vv", 1, "Version x.xx"},
    {"VV", 1, "XXvXX"},
    {" VN ", 1, "Network 255.255.255.255"},
    {"vnc", 1, "NET NO CLIENT"},
    {"vx", 1, "?"},
    {"9-9", 1.23456789, "1.234568"},
};

// Columns count from 1, so the second character of "9-9" is column 2. The last two texts are
// invalid but have no message, so an empty message doesn't prove that a format is valid.
constexpr struct {
    const char* text;
    const char* error;
} faults[] = {
    {"9-9", "Error at column 2: '-' may only be placed at the start of the format text."},
    {"9.0", "Error at column 3: '0': floating point already specified earlier in the format text."},
    {"90.9", "Error at column 3: Rounding mode already specified before '.'."},
    {"955", "Error at column 3: Rounding mode already specified before '5'."},
    {"9.59", "Error at column 4: Rounding mode already specified before '9'."},
    {"HH:MM", "Error at column 3: Unexpected character ':'."},
    {" 99", "Error at column 1: Unexpected character ' '."},
    {"9N", "Error at column 2: Unexpected character 'N'."},
    {"9X", ""},
    {"O", ""},
};

constexpr struct {
    const char* text;
    const char* sample;
} samples[] = {
    {"##9.9", "000.0"},         {"-99", "+00"},          {"X", "0x0"},        {"HMsf", "24:mm:ss.f"},
    {"hMz", "12:mm 01 Jan 09"}, {"vg", "PCB SN: 12345"}, {"MSff", "mmSS.ff"},
};

} // namespace

TEST(GaugeFormat, ShowsValues) {
    for (const FormatCase& each : formatCases)
        EXPECT_EQ(GaugeFormat(each.text).formatSeconds(each.value), String(each.expected)) << each.text;
}

TEST(GaugeFormat, TellsWhereATextIsWrong) {
    for (const auto& fault : faults) {
        const GaugeFormat format(fault.text);
        EXPECT_FALSE(format.isValid()) << fault.text;
        EXPECT_EQ(format.errorMessage(), String(fault.error)) << fault.text;
    }
}

TEST(GaugeFormat, SamplesAreAsWideAsValues) {
    for (const auto& each : samples)
        EXPECT_EQ(GaugeFormat(each.text).sampleText(), String(each.sample)) << each.text;
}

class GaugeFormatTextTest : public testing::Test, protected ChannelSetup {};

// Does nothing when run. It only gives the reports below an algorithm to belong to, since the test
// makes them itself.
class FormatCheck : public SetupCheckAlgorithm {
    using SetupCheckAlgorithm::SetupCheckAlgorithm;
    void run() override {}
};

TEST_F(GaugeFormatTextTest, OnlyFormatsAndPlaceholdersAreTaken) {
    GaugeFormatText format(setup.get());
    EXPECT_TRUE(format.setText("9.9"));
    // Setting the same text again returns false, because nothing changes.
    EXPECT_FALSE(format.setText("9.9"));
    EXPECT_THROW(format.setText("9-9"), quor::PropertyError);
    // The refused "9-9" has left the former "9.9" in force.
    EXPECT_EQ(format.format().format(2), "2.0");
    EXPECT_TRUE(format.setText("@units"));
    EXPECT_TRUE(format.isPlaceholder());
}

TEST_F(GaugeFormatTextTest, ATextOfAFileIsKeptAndReported) {
    const quor::RCPtr<SetupItem> gauge = addItem(TID_GAUGE, "Gauge");
    GaugeFormatText format(setup.get());
    SetupCheckModel& checks = setup->getSetupCheck();
    const SetupCheckUpdateScope reports(checks, checks.algorithm<FormatCheck>());
    // The first two texts are invalid and give one row each. A placeholder and an empty text are
    // both acceptable, hence two rows in the end.
    for (const char* text : {"9X", "9-9", "@name", ""}) {
        const SetupUndoScope scope(*setup, "Change");
        gauge->setUtf8(VID_FORMAT, text);
        format.readFromItem(*gauge);
        format.reportProblems(checks, gauge);
    }
    EXPECT_EQ(checks.rowCount(), 2);
}

TEST_F(GaugeFormatTextTest, PlaceholdersStandForWhatTheChannelKnows) {
    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
    // The unit comes first and its group second, the reverse of the text form "pressure:kPa".
    oil.setSensorUnits({"kPa", "pressure"});
    EXPECT_EQ(resolvePlaceholder("@name", oil), "Oil");
    EXPECT_EQ(resolvePlaceholder("@units", oil), "kPa");
    // The overload for a bare item and a unit system has to agree with the one for a channel.
    EXPECT_EQ(resolvePlaceholder("@units", oil.item().get(), *setup->getUnitSystem()), "kPa");
    EXPECT_EQ(resolvePlaceholder("@other", oil), "!FORMAT");
}
