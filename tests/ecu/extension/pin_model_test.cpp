/*
 * Tests how declared pins, options and the bytes of a calibration combine into what the pin models
 * show. The fixture sets name patterns that assign options to outputs, analogue inputs, PWMs,
 * switches and timers; an option's value is then the number of the pin it uses. `PinRouting` finds
 * the users, pull-up, errors and colour of one pin, and each model lists the pins of one kind with
 * their users. Options and extension texts are added first, then `start` creates the calibration,
 * and `put` or `set` changes the assignments.
 */
#include "ecu/calibration/test_calibration.h"
#include "ecu/extension/a2d_pin_model.h"
#include "ecu/extension/out_pin_model.h"
#include "ecu/extension/pwm_pin_model.h"
#include "ecu/extension/switch_model.h"

using namespace quorcom;
using quor::ColourRgba;
using quor::ValueRole;

namespace {

class PinModels : public testing::Test, protected TestCalibration {
  protected:
    PinModels() {
        // Covers the option bytes, which `addOption` places from address 0 upwards.
        addRegion("Flash", {0, 0x100});
        extend(
            "{out_pin_options: '$+ output', a2d_options: '$+ input', pwm_options: '$+ PWM', switch_inputs: "
            "'$+ switch', timer_options: '$+ timer'}");
    }

    void addPins(const std::string& pins) {
        extend("{connectors: {id: X, sections: {id: S, pins: [" + pins + "]}}}");
    }
    void addOptions(std::initializer_list<const char*> names) {
        for (const char* const name : names) addOption(name);
    }
    // Joins the columns with a bar, so empty cells still show: "Unassigned|||" is one text and
    // three empty columns. A row past the end gives bars alone.
    static String cellsOf(const PinModel* model, int row, ValueRole role = ValueRole::Text) {
        quor::StringList cells;
        for (int column = 0; column < model->columnCount(); ++column)
            cells.push_back(model->getText({row, column}, role));
        return quor::join(cells, "|");
    }
    // Computes from the current bytes at each call, so it reflects earlier writes.
    PinRouting routingOf(const edx::Pin& pin) const {
        PinRouting routing;
        routing.compute(calibration.get(), pin);
        return routing;
    }
};

} // namespace

TEST_F(PinModels, RoutingFindsEveryKindOfUser) {
    // The order fixes the addresses: "Fuel 1" is byte 0 and "Flag" byte 9, which is the order of
    // the bytes that `put` writes below.
    addOptions({"Fuel 1", "Coil 3", "Ign 3", "Ign 4", "Fan output", "Air input", "Boost PWM", "Pit switch",
                "Cam timer", "Flag"});
    qin->add<Parameter>("Volts", DataRef{0x1200, 2});
    qin->add<Option>("Source", DataRef{0x40, 2}).setComCode(true);
    qin->add<Option>("Same byte", DataRef{0, 1}).setAttribute("swt_in", "1");
    extend("{timers: [{id: 2, tc_alias: 9}, {id: 5, channels: ['', volts]}], a2ds: {id: 7, channel: Volts}}");
    start();
    // 0xFE is -2 as a signed byte, an inverted use of pin 2. Outputs, PWMs and switches are found
    // under 2 regardless of the sign, but the analogue input only under -2.
    put(0, {1, 0, 1, 1, 0xFE, 0xFE, 0xFE, 0xFE, 2, 1});
    put(0x40, {0x92, 0x01});
    // "Coil 3" holds 0, so ignition 3 has no user although "Ign 3" holds 1. Timer 9 is the alias
    // of timer 2, which "Cam timer" uses. "Source" is found through the channel `Volts` of timer 5
    // and input 7, in either case of letters. "Same byte" and "Fuel 1" share address 0 and count
    // as one user. Of the `usedIf` entries those that hold are listed, and 0/0 counts as holding.
    const std::pair<edx::Pin, const char*> cases[] = {
        {{.ign = 3}, ""},
        {{.ign = 4, .fuel = 1}, "Fuel 1, Ign 4"},
        {{.pwm = 2, .outPin2 = 2, .swt = 9, .swt2 = 2, .a2d = 2}, "Fan output, Boost PWM, Pit switch"},
        {{.a2d = -2}, "Air input"},
        {{.timer = 2}, "Cam timer"},
        {{.timer = 9}, "Cam timer"},
        {{.timer = 5}, "Source"},
        {{.a2d = 7}, "Source"},
        {{.swt = 1, .fuel = 1}, "Same byte"},
        {{.usedIf = {{.option = "flag"},
                     {"Lamp", {}, "Flag"},
                     {"Off", {}, "Coil 3"},
                     {.expr = {"0/0"}},
                     {"Never", {"0"}}}},
         "Lamp, 0/0, Flag"},
    };
    for (const auto& [pin, users] : cases) {
        EXPECT_EQ(routingOf(pin).routing, users);
        EXPECT_EQ(routingOf(pin).shared, String(users).Contains(L","));
    }
}

TEST_F(PinModels, RoutingTellsResistorsErrorsAndColours) {
    start();
    // The sign gives the direction: 2200 pulls up and -10000 down. A script replaces the number
    // and loses its fraction, so "-4750.9" shows as 4k75 down and "0.9" becomes 0, which reads
    // "Disabled", whereas a plain 0 shows nothing.
    const std::pair<edx::Pullup, const char*> resistors[] = {
        {{470}, ""}, {{2200}, "2k2\u2126 ↑PU"}, {{-10000}, "10k\u2126 ↓PD"},
        {{0}, ""},   {{5, "0.9"}, "Disabled"},  {{0, "-4750.9"}, "4k75\u2126 ↓PD"}};
    for (const auto& [pullup, text] : resistors) EXPECT_EQ(routingOf({.pullup = pullup}).pullText, text);

    // Both conditions hold, which makes the pin shared. One user leaves the colour transparent,
    // two make it yellow, and two on a pin that is both input and output make it orange.
    const std::vector<edx::UsedIf> two(2, {.expr = {"1"}});
    EXPECT_EQ(routingOf({.usedIf = {two[0]}}).colour, ColourRgba(0, 0, 0, 0));
    EXPECT_EQ(routingOf({.usedIf = two}).colour, ColourRgba(255, 255, 0));
    EXPECT_EQ(routingOf({.dir = edx::PinDirection::InputAndOutput, .usedIf = two}).colour,
              ColourRgba(255, 127, 0));
    // Both scripts fail, and both errors are collected. An error turns the pin red, and the
    // pull-up keeps its plain number of 1000.
    const PinRouting broken = routingOf({.pullup = {1000, "X1"}, .usedIf = {{.expr = {"no()"}}}});
    EXPECT_THAT(broken.errors.toUtf8(),
                testing::MatchesRegex("ERROR: Input variable index out of range in script: X1\n.*Unknown "
                                      "function: no in script: no.."));
    EXPECT_EQ(broken.colour, ColourRgba(255, 0, 0));
    EXPECT_EQ(broken.pullValue, 1000);
}

TEST_F(PinModels, OutputsShowTheirUsersAndFollowTheCalibration) {
    addOptions({"Fan output", "Pump output"});
    addPins("{id: B12, out_pin: 5, a2d: 5, swt: 3, pullup: 4700}");
    const OutPinModel* const model = start().outModel();
    int announced = 0;
    // Connected before the writes, so that it counts exactly the two changes below.
    model->changed.connect([&] { ++announced; });
    EXPECT_EQ(model, calibration->outModel());
    // One row for each number from 0 to 126, where row 0 stands for no pin.
    EXPECT_EQ(model->rowCount(), 127);
    EXPECT_EQ(model->getHeaderText(0) + model->getHeaderText(2) + model->getHeaderText(4),
              "Output PinPU / PD");
    EXPECT_EQ(cellsOf(model, 0), "Unassigned|||");
    EXPECT_EQ(cellsOf(model, 5), "O5||4k7\u2126 ↑PU|Pin B12 [A05, O5, S3]");
    EXPECT_FALSE(model->getColour({5, 0}, ValueRole::BackgroundColour));

    const Option& fan = *qin->at<Option>(0);
    // Text is accepted in either case and read back in the standard form. This write passes no
    // calibration, and the model still announces it.
    EXPECT_TRUE(fan.writeText("!o5 (Inverted)", {}, keepState, nullptr));
    set("Pump output", 5);
    EXPECT_EQ(announced, 2);
    EXPECT_EQ(fan.readText({}, nullptr).value, "!O5 (Inverted)");
    EXPECT_EQ(cellsOf(model, 5, ValueRole::SecondText),
              "Fan output, Pump output|Fan output, Pump output|Fan output, Pump output|Pin B12 [A2D A05, Out "
              "Pin O5, Switch S3]");
    // Two options now use output 5, one of them inverted, so the row gets the warning colour that
    // it did not have before.
    EXPECT_EQ(model->getColour({5, 1}, ValueRole::BackgroundColour), ColourRgba(255, 127, 0));
    EXPECT_EQ(model->getColour({5, 1}, ValueRole::TextColour), ColourRgba(0, 0, 0));
    EXPECT_EQ(cellsOf(model, 127), "|||");
    // Values outside the rows, such as 127 and -200, must also survive the way to text and back.
    for (const int value : {0, 5, -126, 127, -200})
        EXPECT_EQ(model->valueFromText(model->valueText(value)), value);
    EXPECT_EQ(model->valueFromText("!O5") + model->valueFromText("nothing"), 0);
}

TEST_F(PinModels, AnalogueInputsEndAtTheFirstGap) {
    for (const int number : {0, 1, 3}) qin->add<Parameter>(Qin::analogInputName(number));
    qin->analogInput(1)->setAttribute("input_name", "Coolant");
    addOption("Air input");
    const A2DPinModel* const model = start().a2dModel();
    // Input 2 is missing, so the list ends after inputs 0 and 1, even though input 3 exists.
    EXPECT_EQ(model->rowCount(), 2);
    EXPECT_EQ(cellsOf(model, 0), "A0: Analog 00|Air input||");
    EXPECT_EQ(model->valueText(1) + model->valueText(-1), "A1: Coolant-1");

    int rebuilds = 0;
    model->layoutChanged.connect([&] { ++rebuilds; });
    // Closes the gap, with a name in another case. The model is rebuilt once, on the signal, and
    // then has all four inputs.
    qin->add<Parameter>("analog 02");
    calibration->runtimeFunctionsChanged.emit();
    EXPECT_EQ(std::pair(rebuilds, model->rowCount()), std::pair(1, 4));
    // A calibration without a definition must still give a model, with no rows.
    EXPECT_EQ(Calibration(nullptr).switchModel()->rowCount(), 0);
}

TEST_F(PinModels, PwmsShowThePinOfTheirOutput) {
    addOptions({"PWM1", "Out PWM2", "Out PWM3", "Out PWM4", "PWM5", "PWM7", "Boost PWM"});
    addPins("{id: A, pwm: 1, out_pin: 9}, {id: B, out_pin: 6}");
    const PwmPinModel* const model = start().pwmModel();
    // The bytes follow the order of `addOptions`: PWM 2 goes to output 6, PWM 3 to output 7, and
    // "Boost PWM" uses PWM 3.
    put(0, {0, 6, 7, 0, 0, 0, 3});
    // There is no PWM 6, so the numbers end at 5 despite "PWM7", and the rows run from 0 to 5.
    EXPECT_EQ(std::tuple(model->rowCount(), model->lowestValue, model->highestValue), std::tuple(6, -5, 5));
    // PWM 1 has 0 as its output, so its pin comes from the declaration with `pwm: 1`. PWM 2 finds
    // pin B through output 6. No pin is declared for output 7, so PWM 3 shows the output number
    // alone.
    const char* const rows[] = {"Unassigned|||", "PWM 1|||Pin A (O9) [P1, O9]", "PWM 2|||Pin B (O6) [O6]",
                                "PWM 3|Boost PWM||Pin (O7)", "PWM 4|||"};
    for (int row = 0; row < 5; ++row) EXPECT_EQ(cellsOf(model, row), rows[row]);
}

TEST_F(PinModels, SwitchesAreNamedByTheBestObjectInTheirBit) {
    const auto add = [&](const char* name, const DataRef& bytes, uint64_t mask = 0) {
        qin->add<Parameter>(name).setStorage({.dataRef = bytes, .bitMask = mask});
    };
    add("Switches#1", {0x200, 2});
    add("Switch 1", {0x200, 1}, 1);
    add("Brake", {0x200, 1}, 4);
    add("Horn", {0x200, 1}, 4);
    add("Switches raw", {0x201, 1});
    add("Switches#3", {0x210, 100});
    add("Switches#4", {0x300, 8});
    start();
    // Fetches the model at each call, so it follows the calibration that the second `start`
    // creates.
    const auto textOf = [&](int value) { return calibration->switchModel()->valueText(value); };
    EXPECT_EQ(textOf(0) + textOf(-128), "Always OFFAlways ON");
    // "Switch 1" covers this bit too, but its name says no more than the number, so the name of
    // the group with the bit is shown.
    EXPECT_EQ(textOf(1), "S1: Switches raw, Bit 0");
    // "Brake" and "Horn" describe the same bit, and only one of them gives the name.
    EXPECT_EQ(textOf(-3), "!S3: Brake (Inverted)");
    EXPECT_EQ(textOf(17), "S17");
    // Two fixed rows for always off and always on, 16 bits for the two bytes of the first group,
    // and 64 for each of the others. The group of 100 bytes is cut off at 64 bits.
    EXPECT_EQ(calibration->switchModel()->rowCount(), 2 + 16 + 64 + 64);
    EXPECT_EQ(calibration->switchModel()->rowAt(1)->stateText, "ON");

    // The new group at 0x400 takes over the low switches: S2 is now named by bit 1 there, and S3
    // loses "Brake", which lies at 0x200. S9 is still named as before.
    add("Switches group 2", {0x400, 1});
    add("Clutch", {0x400, 1}, 2);
    start();
    EXPECT_EQ(textOf(2) + textOf(3) + textOf(9), "S2: ClutchS3S9: Switches raw, Bit 8");
}
