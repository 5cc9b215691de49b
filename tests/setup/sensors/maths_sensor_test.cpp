/*
 * Stores formulas in a sensor item, both as script text and as a list of entries, and shows them
 * with the names of their input channels. The sensor holds the formula, while the references of
 * the channel name the inputs. Many of the cases turn on how the numbers of those references
 * relate to the inputs in the script, which isn't always one to one.
 */
#include "setup/sensors/maths_sensor.h"

#include <gtest/gtest.h>

#include "setup/store/ids.h"
#include "setup/store/session.h"

namespace {

class MathsSensors : public testing::Test {
  protected:
    Velmora5::Session session;
    SetupItemAdaptor sensor = SetupItemAdaptor(session.root()).appendItem(TID_MATHS);
    SetupItemAdaptor channel = SetupItemAdaptor(session.root()).appendItem(TID_CHANNEL);
};

} // namespace

TEST_F(MathsSensors, KeepTheScriptWithItsFormula) {
    EXPECT_TRUE(setMathScript(sensor, "$2 * 3.6 + $1"));
    // Seven entries for a script of five parts, so the two counts needn't agree. The shorter
    // script then has to remove four of them.
    EXPECT_EQ(sensor.itemCount(TID_GROUP), 7);
    EXPECT_TRUE(setMathScript(sensor, "$2 * 3.6"));
    EXPECT_EQ(sensor.itemCount(TID_GROUP), 3);
    EXPECT_EQ(sensor.getItem(TID_GROUP, 0).getValueTP<int16_t>(VID_OPERATOR), 0);
    EXPECT_FALSE(setMathScript(sensor, "$2 *"));
    // The script that failed leaves the previous one in place.
    EXPECT_EQ(getMathScript(sensor), "$2 * 3.6");
    // Without the text, the script is rebuilt from the entries. They don't hold the number of the
    // input, so $2 comes back as $1.
    sensor.deleteValue(VID_MATH_FUNCTION_SRC);
    EXPECT_EQ(getMathScript(sensor), "$1 * 3.6") << "inputs are numbered as they appear";
}

TEST_F(MathsSensors, NameInputsByTheReferencesOfTheirPlacesInTheFormula) {
    // References count the places in the formula, not the input numbers. In "$2 - x" the first
    // belongs to $2, and an input used twice takes two. Some formulas differ from their text: sgn
    // takes two places, "<" takes its sides in reverse, and an input multiplied by 0 takes none
    // and keeps its number. An input whose reference is missing keeps its number too.
    const struct {
        const char* script;
        std::vector<const char*> references;
        const char* named;
    } cases[] = {
        {"$2 - x # oil", {"Driver's load", "Oil"}, "'Driver\\'s load' - 'Oil' # oil"},
        {"$1 * $1 + $2", {"A", "A", "B"}, "'A' * 'A' + 'B'"},
        {"$1 < $2", {"B", "A"}, "'A' < 'B'"},
        {"sgn($1) * $2", {"A", "A", "B"}, "sgn('A') * 'B'"},
        {"'RPM' / $1", {"RPM", "A"}, "'RPM' / 'A'"},
        {"$1 * 0 + $2", {"B"}, "$1 * 0 + 'B'"},
        {"$2 - $1", {nullptr, "A"}, "$2 - 'A'"},
    };
    for (const auto& [script, references, named] : cases) {
        ASSERT_TRUE(setMathScript(sensor, script));
        channel.setItemCount(TID_REFERENCE, 0);
        // This reference mustn't be mistaken for an input.
        channel.setReferenceByText(RID_SENSOR, TID_MATHS, VID_NAME, "the sensor itself");
        // Creates the references from the highest number down, so that names are only right if
        // they are found by number and not by position.
        for (size_t number = references.size(); number > 0; --number)
            if (references[number - 1])
                channel.setReferenceByText(uint16_t(number), TID_CHANNEL, VID_NAME, references[number - 1]);
        EXPECT_EQ(getMathScriptWithInputNames(sensor, channel).toUtf8(), named);
    }
}

TEST_F(MathsSensors, NameTheInputsOfAFormulaWithoutAScript) {
    // In this list, 0 is an input, 3 multiplies and 1 adds; 255 only marks where the constant 0
    // goes. Here the input multiplied by 0 does take a reference, unlike in a script.
    for (const int16_t code : {0, 3, 255, 1, 0}) {
        SetupItemAdaptor entry = sensor.appendItem(TID_GROUP);
        code == 255 ? entry.insertValueT<double>(VID_DOUBLE, 0)
                    : entry.insertValueT<int16_t>(VID_OPERATOR, code);
    }
    channel.setReferenceByText(1, TID_CHANNEL, VID_NAME, "A");
    channel.setReferenceByText(2, TID_CHANNEL, VID_NAME, "B");
    EXPECT_EQ(getMathScriptWithInputNames(sensor, channel).toUtf8(), "('A' * 0) + 'B'");
}

TEST_F(MathsSensors, SurviveWhatCantBeRead) {
    sensor.appendItem(TID_GROUP).insertValueT<int16_t>(VID_OPERATOR, 43);
    sensor.appendItem(TID_GROUP).insertValueT<double>(VID_DOUBLE, 2);
    for (int commas = 0; commas < 2; ++commas)
        sensor.appendItem(TID_GROUP).insertValueT<int16_t>(VID_OPERATOR, 7);
    channel.setReferenceByText(1, TID_CHANNEL, VID_NAME, "A");
    // Entries that make no formula give an empty text, whereas a script that can't be read is
    // shown as it stands.
    EXPECT_EQ(getMathScriptWithInputNames(sensor, channel), "");
    sensor.setString(VID_MATH_FUNCTION_SRC, "$1+*2");
    EXPECT_EQ(getMathScriptWithInputNames(sensor, channel), "$1+*2");
}

TEST_F(MathsSensors, HaveARange) {
    const auto range = [&] {
        const qtr::MathOperatorList formula = loadMathFormula(sensor);
        return std::tuple(formula.autoRange, formula.low, formula.high);
    };
    EXPECT_EQ(range(), std::tuple(true, 0, 65535));
    sensor.insertValueT<double>(VID_MIN, 10);
    EXPECT_EQ(range(), std::tuple(true, 10, 65535));
    sensor.insertValueT<double>(VID_LOW, -5);
    sensor.insertValueT<double>(VID_HIGH, 5);
    // Switching the automatic range off makes VID_LOW and VID_HIGH count, although VID_MIN is
    // still there.
    sensor.insertValueT<uint8_t>(VID_AUTO, 0);
    EXPECT_EQ(range(), std::tuple(false, -5, 5));
    sensor.insertValueT<uint8_t>(VID_AUTO, 1);
    // With both VID_MIN and VID_MAX present, the range is fixed even though VID_AUTO is 1. The
    // limits are taken as they are, with the lower one above the higher.
    sensor.insertValueT<double>(VID_MAX, 0);
    EXPECT_EQ(range(), std::tuple(false, 10, 0));
}

TEST_F(MathsSensors, AreLoadedWithTheNamesOfTheirChannel) {
    EXPECT_TRUE(loadMathChannel(channel).entries.empty());
    setMathScript(sensor, "$1 + $2 + $3");
    sensor.setString(VID_NAME, "Sum");
    channel.setString(VID_NAME, "Total");
    channel.createReference(RID_SENSOR, VID_NAME, sensor);
    channel.setReferenceByText(3, TID_CHANNEL, VID_NAME, "C");
    const qtr::MathOperatorList formula = loadMathChannel(channel);
    EXPECT_EQ(formula.name, "Total");
    // The third reference fills the third place; the two without one stay empty and show as
    // numbers in the script.
    EXPECT_EQ(formula.channelNames, (quor::StringList{"", "", "C"}));
    EXPECT_EQ(formula.scriptText(), "$1 + $2 + 'C'");
}
