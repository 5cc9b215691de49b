/*
 * Checks how the layout that a host tells as JSON is merged into an InputLayout. Most checks parse
 * a text, apply its root object and look at what was kept, replaced or made up. The last test
 * works a SimButton by itself.
 */
#include "sim/feed/input_layout.h"

#include <gmock/gmock.h>

#include "framework/serial/json/json_value.h"

namespace {

std::string buttonsAfter(std::vector<SimButton> before, const char* json) {
    InputLayout layout;
    layout.buttons = std::move(before);
    layout.apply(quor::JsonValue::parse(json).object);
    std::string text;
    for (const SimButton& button : layout.buttons)
        text += button.name + "=" + std::to_string(button.a2d) + ";";
    return text;
}

TEST(InputLayouts, KeepOrMakeUpTheButtonsThatAHostDoesNotTell) {
    const std::vector<SimButton> own = {{.name = "A", .a2d = 1010}};
    EXPECT_EQ(buttonsAfter(own, "no JSON"), "A=1010;");
    EXPECT_EQ(buttonsAfter(own, R"({"layout": {"buttons": []}})"), "A=1010;");
    EXPECT_EQ(buttonsAfter({}, R"({"layout": {"buttons": [5]}})"), "");
    EXPECT_EQ(buttonsAfter({}, R"({"layout": {}})"), "Change Page=1002;Reset Min/Max Values=1000;");
    EXPECT_EQ(buttonsAfter({}, R"({"layout": {"buttons": [{}, {}]}})"), "=1002;=1000;");
    EXPECT_EQ(buttonsAfter(own, R"({"layout": {"buttons": [{}, {"name": "B"}]}})"), "A=1010;B=1000;");
    // Of 65543.9 the fraction is dropped and the rest wraps at 16 bits: 65543 - 65536 = 7. With
    // three entries, the first one no longer keeps A=1010 as it did with two.
    EXPECT_EQ(buttonsAfter(own, R"({"layout": {"buttons": [{}, {"a2d": "65543.9"}, {"a2d": true}]}})"),
              "=65535;=7;=1;");
}

TEST(InputLayouts, HaveUsualInputsOnlyWithALayout) {
    InputLayout layout;
    layout.apply({});
    EXPECT_TRUE(layout.analogs.empty() && layout.beacons.empty());
    layout.apply(quor::JsonValue::parse(R"({"layout": {}})").object);
    ASSERT_EQ(layout.analogs.size(), 16u);
    // Names count from 1 with two digits, ids from 0, so the analog at index 8 is called Analog
    // 09.
    EXPECT_EQ(layout.analogs[8].name + layout.analogs[9].name, "Analog 09Analog 10");
    EXPECT_EQ(layout.analogs[15].id, 15);
    EXPECT_EQ(layout.beacons.at(0).msgid, 1u);
}

TEST(InputLayouts, TurnASwitchWithEachPress) {
    // A state has the value halfway to the next breakpoint, (0 + 100) / 2 = 50, and the last state
    // has its own, 300. The fifth reading is back at the first state.
    SimButton dial{.states = 4, .breakpoints = {0, 100, 200, 300}};
    std::vector<int> values;
    for (int press = 0; press < 5; ++press) {
        values.push_back(dial.value());
        dial.setPressed(true);
        dial.setPressed(false);
    }
    EXPECT_THAT(values, testing::ElementsAre(50, 150, 250, 300, 50));
}

} // namespace
