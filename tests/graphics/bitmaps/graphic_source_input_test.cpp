/*
 * Tests selector sources, which pick one of several graphics by a value. The fixture builds a
 * selector whose entries have the values 0, 2 and 4, so odd values are free for new entries and
 * for failed lookups. The tests edit it through its own methods, then read it back as text or
 * check the undo steps.
 */
#include "graphics/bitmaps/graphic_setup.h"
#include "setup/channels/channel_sensors.h"

using quor::GuardedPtr;

namespace {

class GraphicSelectors : public testing::Test, protected GraphicSetup {
  protected:
    // Each graphic has its own width, 4, 5 or 6, so a size tells which one was used. As entries()
    // writes it, the start state is "0ac 2b- 4ca -- ".
    GraphicSelectors() {
        for (int index = 0; index < 3; ++index) {
            gear.entryItem(index)->insertValueT<double>(VID_DOUBLE, 2 * index);
            gear.setGraphic(index, addGraphic(std::string(1, char('a' + index)), {4 + index, 4}));
        }
        gear.setAltGraphic(0, graphics.findGraphic("c"));
        gear.setAltGraphic(2, graphics.findGraphic("a"));
    }
    /// Returns the value of each entry and the names of its two graphics. Also reads the graphics after the
    /// last entry.
    std::string entries() const {
        const auto nameOf = [](const GuardedPtr<Graphic>& graphic) {
            return graphic ? graphic->name().toUtf8() : "-";
        };
        std::string text;
        for (int index = 0; index <= gear.count(); ++index)
            text += (index < gear.count() ? std::to_string(int(gear.valueAt(index))) : "") +
                    nameOf(gear.graphicAt(index)) + nameOf(gear.altGraphicAt(index)) + " ";
        return text;
    }

    GraphicSourceInput& gear = addSelector("Gear", 3);
};

// 2.9 is cut to 2 and finds b; 3, NAN and 1e300 match no entry and fall back to the first. Once
// entry 1 holds 4.5, the value 4 finds b instead of c, because the first entry whose whole part
// fits wins.
TEST_F(GraphicSelectors, PickByTheWholePartOfAValue) {
    const std::pair<double, const char*> cases[] = {{2.9, "b"}, {4, "c"},     {-0.5, "a"}, {3, "a"},
                                                    {NAN, "a"}, {1e300, "a"}, {2, "b"}};
    for (const auto& [value, name] : cases) EXPECT_EQ(gear.graphicForValue(value)->name(), name) << value;
    gear.entryItem(1)->insertValueT<double>(VID_DOUBLE, 4.5);
    EXPECT_EQ(gear.graphicForValue(2)->name(), "a");
    EXPECT_EQ(gear.graphicForValue(4)->name(), "b");
    history.undo();
    EXPECT_EQ(gear.graphicForValue(4)->name(), "c");
}

// A new entry takes the lowest value not in use: setCount(6) adds 1, 3 and 5. The self-test index
// follows its entry, from 2 to 3 after an insertion before it, and falls to 0 when that entry is
// deleted.
TEST_F(GraphicSelectors, MoveGraphicsAndSelfTestWithTheirEntries) {
    gear.setSelfTestIconIndex(2);
    gear.setSelfTestDelay(1.5);
    const std::tuple<std::function<void()>, const char*, int> cases[] = {
        {[&] { gear.insertEntry(0); }, "1-- 0ac 2b- 4ca -- ", 3},
        {[&] { gear.insertEntry(2); }, "0ac 2b- 1-- 4ca -- ", 3},
        {[&] { gear.setCount(6); }, "0ac 2b- 4ca 1-- 3-- 5-- -- ", 2},
        {[&] { gear.deleteEntry(0); }, "2b- 4ca -- ", 1},
        {[&] { gear.deleteEntry(1); }, "0ac 4ca -- ", 1},
        {[&] { gear.setCount(2); }, "0ac 2b- -- ", 0}};
    for (const auto& [edit, expected, icon] : cases) {
        EXPECT_TRUE(isOneUndoStep(*setup, edit)) << expected;
        EXPECT_EQ(entries(), expected);
        EXPECT_EQ(std::pair(gear.selfTestIconIndex(), gear.selfTestDelay()), std::pair(icon, 1.5))
            << expected;
        history.undo();
    }
}

TEST_F(GraphicSelectors, KeepTwoEntries) {
    gear.removeLastEntry();
    EXPECT_TRUE(changesNothing(*setup, [&] {
        for (const int count : {0, 1, 2}) gear.setCount(count);
        gear.removeLastEntry();
        // With two entries, 2 is the last place for an insertion, so 3 and -1 are refused.
        EXPECT_FALSE(gear.deleteEntry(0) || gear.insertEntry(3) || gear.insertEntry(-1));
        gear.setGraphic(1, gear.graphicAt(1));
    }));
    EXPECT_FALSE(gear.isOnlyGraphic(1));
    gear.setGraphic(0, nullptr);
    EXPECT_TRUE(gear.isOnlyGraphic(1));
    EXPECT_EQ(gear.firstGraphicSize(), wxSize(5, 4));
}

// Twin reads gear's three entries through the shared sensor; appending gives it a copy with four
// and leaves gear at three.
TEST_F(GraphicSelectors, CopyASharedSensorBeforeTheyEditIt) {
    GraphicSourceInput& twin = addSelector("Twin");
    setSharedSensor(*twin.item(), *gear.selectorItem());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { twin.appendEntry(); }));
    EXPECT_EQ(std::pair(gear.count(), twin.count()), std::pair(3, 4));
}

TEST_F(GraphicSelectors, ShareAGaugeWithTheOtherSources) {
    const quor::RCPtr<SetupItem> gauge = addItem(TID_GAUGE, "Image");
    const GuardedPtr<GraphicSource> fixed = graphics.sourceAt(1), selector = &gear,
                                    none = nullGraphicSource();
    // The order also switches directly between fixed and selector, both ways, where a reference
    // that was not replaced would raise the count to 2.
    for (const auto& source : {fixed, selector, fixed, none, selector, none}) {
        source->assignTo(*gauge);
        EXPECT_EQ(graphicSourceForGauge(gauge), source);
        EXPECT_EQ(gauge->itemCount(TID_REFERENCE), source == none ? 0u : 1u);
    }
    EXPECT_EQ(graphicSourceForGauge(nullptr), none);
}

} // namespace
