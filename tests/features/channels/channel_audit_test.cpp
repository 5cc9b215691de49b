/*
 * Checks the audit of a channel, which shows the inputs that it reads and everything that uses it,
 * from the data up to the dialog. The layout tests feed auditOf() into ChannelAuditLayout and
 * ChannelAuditNavigation and need no window. The tests on the ChannelAudits fixture either build
 * ChannelAuditData from a real setup and compare the names of the users, or drive
 * ChannelAuditGraph and ChannelAuditDialog with simulated input. Boxes are numbered with the
 * inputs first, then the audited channel, then the users in the order of the data, and the
 * expected indexes rely on this.
 */
#include <gmock/gmock.h>

#include "can/transmit/can_transmit_msg.h"
#include "features/channels/editor/channel_audit_dialog.h"
#include "features/channels/editor/channel_audit_graph.h"
#include "features/channels/editor/channel_conversion.h"
#include "features/events/keypad_events.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/lap_timing_setup.h"
#include "features/panels/low_side_drivers.h"
#include "features/panels/names_in_audits.h"
#include "features/panels/page_select_channel.h"
#include "gauges/gauge.h"
#include "gauges/gauge_model.h"
#include "graphics/bitmaps/graphic_model.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/channels/channel_filter.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/maths_channel.h"
#include "setup/channels/setup_channel.h"
#include "setup/model/run_as_step.h"
#include "support/new_setup.h"
#include "support/window_test.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/inputs/check_box.h"
#include "widgets/windows/app.h"

using testing::UnorderedElementsAre;

namespace {

/// Makes an audit with one user per parent. A parent is the index of the user that is read, or -1 for the
/// audited channel.
ChannelAuditData auditOf(size_t inputs, const std::vector<int>& parents) {
    ChannelAuditData data;
    data.audited.name = "Oil";
    data.inputs.resize(inputs);
    for (const int parent : parents) data.users.push_back({{}, parent});
    return data;
}

std::vector<wxPoint> cornersOf(const ChannelAuditData& data) {
    std::vector<wxPoint> corners;
    // The loop binds to a data member of the temporary layout, which keeps the layout alive until
    // the loop ends. An accessor that returns a reference would not do so before C++23.
    for (const auto& box : ChannelAuditLayout(data).boxes) corners.push_back(box.area.GetPosition());
    return corners;
}

// Oil reads Volts and has four uses: Smooth reads it through an averaging filter, State directly,
// Sum by a script, and a gauge shows it. Sum also reads Smooth, so two routes lead from Oil to
// Sum. The initialiser of the member oil calls add(), which works because the base NewSetup is
// constructed before the members. The constructor body can then use oil.
class ChannelAudits : public WindowTest, protected NewSetup {
  protected:
    ChannelAudits() : NewSetup(DISPLAY_JW32, {plugInGraphics, plugInScreens}) {
        UnifiedChannel& smooth = add(ChannelKind::Scalar, "Smooth");
        UnifiedChannel& sum = add(ChannelKind::Scalar, "Sum");
        UnifiedChannel& state = add(ChannelKind::Text, "State");
        channels.setPrimarySource(oil, &add(ChannelKind::Scalar, "Volts"));
        channels.setPrimarySource(smooth, &oil);
        channels.setPrimarySource(state, &oil);
        oil.setSensorUnits(quor::units::UnitID::fromText("pressure:bar"));
        // The display units differ from the sensor units on purpose. The gauge below refers to
        // displayChannel(), and the audit must still count it as a user of Oil.
        oil.overrideDisplayUnits(quor::units::UnitID::fromText("pressure:psi"));
        convertChannel(sum, ScalingKind::Maths);
        MathsChannel(*sum.item()).apply("'Oil' + 'Oil' + 'Smooth'");
        runAsStep(*setup, "Use", [&] {
            changeSensorType(*InputModifierChain(smooth.item(), RID_INPUT).addFilter(), TID_AVERAGE);
            const auto gauge =
                setup->part<Screen>().page(1)->gaugeModel().createGauge(GAUGE_VT_BAR, {0, 0, 30, 30});
            gauge->item()->setReference(RID_INPUT, oil.displayChannel()->item());
            gauge->setDisplayName("Oil bar");
        });
    }
    // The theme belongs to the whole application, so a test that changes it must not leave it to
    // the next one.
    ~ChannelAudits() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    std::vector<std::string> usersOfOil(bool isFullChain) {
        const ChannelAuditData data(oil, isFullChain);
        std::vector<std::string> names;
        // The gauge becomes "Oil bar@Screen 1", while a user without a detail is listed by its
        // bare name.
        for (const auto& user : data.users)
            names.push_back((user.name + (user.detail.empty() ? "" : "@") + user.detail).toUtf8());
        return names;
    }

    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
};

} // namespace

TEST(ChannelAuditLayouts, CentreEachBoxBesideWhatUsesIt) {
    using Corners = std::vector<wxPoint>;
    // Columns are 280 apart and rows 64, both beginning at 24. The audited channel is centred on
    // its two inputs: (24 + 88) / 2 = 56.
    EXPECT_EQ(cornersOf(auditOf(2, {})), (Corners{{24, 24}, {24, 88}, {304, 56}}));
    // Without inputs there is no column for them, so the audited channel moves to x = 24. User 0
    // is centred on the two users that read it, at (24 + 88) / 2 = 56. User 3 takes the next row
    // at 152, and the audited channel is centred on users 0 and 3: (56 + 152) / 2 = 104.
    EXPECT_EQ(cornersOf(auditOf(0, {-1, 0, 0, -1})),
              (Corners{{24, 104}, {304, 56}, {584, 24}, {584, 88}, {304, 152}}));
    // If there are more inputs than users, the boxes still don't overlap.
    EXPECT_EQ(cornersOf(auditOf(3, {-1})), (Corners{{24, 24}, {24, 88}, {24, 152}, {304, 24}, {584, 24}}));
    // Three columns and three rows give 788 by 224. The height follows the three inputs, not the
    // single user.
    EXPECT_EQ(ChannelAuditLayout(auditOf(3, {-1})).size, wxSize(2 * 280 + 228, 3 * 64 + 32));
}

TEST(ChannelAuditLayouts, RememberTheWayBack) {
    using enum ChannelAuditNavigation::Direction;
    const ChannelAuditLayout layout(auditOf(2, {-1, -1, -1}));
    // This object remembers the way back, while the caller keeps the selected box. A new object
    // for each key would lose the memory.
    ChannelAuditNavigation keys;
    std::optional<int> box;
    // Boxes 0 and 1 are inputs, 2 is the audited channel and 3 to 5 are its users. The first key
    // selects 2, as nothing is selected yet. Right leads to the middle user 4, and a key with no
    // box beyond leaves the selection alone. After Down to 5, going Left and Right again returns
    // to 5 instead of 4, and the last Left returns to input 1 in the same way.
    const std::pair<ChannelAuditNavigation::Direction, int> steps[] = {
        {Down, 2},  {Right, 4}, {Right, 4}, {Down, 5}, {Down, 5},  {Left, 2},
        {Right, 5}, {Left, 2},  {Left, 0},  {Down, 1}, {Right, 2}, {Left, 1}};
    for (const auto& [direction, expected] : steps) {
        box = keys.step(layout, box, direction);
        EXPECT_EQ(box, expected);
    }
}

TEST_F(ChannelAudits, NameEachUserOnceAndNoCompanion) {
    EXPECT_EQ(ChannelAuditData(oil, false).inputs.at(0).name, "Volts");
    // Smooth is absent here because its filter, Average, is what reads Oil directly. The full
    // chain below adds Smooth behind the filter. Sum reads Oil twice and Smooth once but appears a
    // single time in both lists.
    EXPECT_THAT(usersOfOil(false), UnorderedElementsAre("Average", "State", "Sum", "Oil bar@Screen 1"));
    EXPECT_THAT(usersOfOil(true),
                UnorderedElementsAre("Average", "Smooth", "State", "Sum", "Oil bar@Screen 1"));
}

TEST_F(ChannelAudits, NameWhatTheDisplayDoesWithAChannel) {
    plugInLapTiming();
    plugInNamesInAudits();
    NewSetup car(DISPLAY_JW6, {plugInGraphics, plugInScreens});
    UnifiedChannel& speed = car.add(ChannelKind::Scalar, "Speed");
    // Each call makes a new audit, so the checks below see the setup as it is at that moment.
    const auto names = [&] {
        std::vector<std::string> found;
        for (const auto& user : ChannelAuditData(speed, false).users) found.push_back(user.name.toUtf8());
        return found;
    };
    const CanTransmitMsg message = CanTransmitMsg::createOnPort(*car.setup, {}, 0);
    message.setFormat(CanTransmitFormat::Dbc);
    const CanTransmitSignal signal =
        message.addChannelSignals(-1, std::array{speed.displayChannel()->item()}).front();
    EXPECT_THAT(names(), UnorderedElementsAre("CAN Tx1-1"));
    // A factor on the signal must neither add a user nor change the name of the message.
    signal.setDbcFactor(0.1);
    EXPECT_THAT(names(), UnorderedElementsAre("CAN Tx1-1"));

    runAsStep(*car.setup, "Use", [&] {
        const auto& item = speed.displayChannel()->item();
        setPageSelectChannel(car.setup->getEventManagerItem(), item, true);
        LapTimingSetup(*car.setup).setInput(LapTimingSetup::Input::Speed, item);
        EventManagerItem(*car.setup).setInput(EventManagerItem::Input::Brightness, item);
    });
    EXPECT_THAT(names(), UnorderedElementsAre("CAN Tx1-1", "Page Select", "Lap Timing", "Brightness"));
}

TEST_F(ChannelAudits, NameTheOutputsThatAChannelSwitches) {
    plugInNamesInAudits();
    NewSetup car(DISPLAY_JW6);
    UnifiedChannel& oil = car.add(ChannelKind::Scalar, "Oil");
    const std::vector<DriverOutput> outputs = DriverOutput::listAll(*car.setup);
    runAsStep(*car.setup, "Use", [&] {
        // The first output keeps its default name and the second gets its own, so the audit has to
        // show "LSD 1" for one and "Oil Lamp" for the other.
        outputs[0].setInputChannel(oil.displayChannel()->item());
        outputs[1].setInputChannel(oil.displayChannel()->item());
        outputs[1].setDisplayName("Oil Lamp");
    });
    std::vector<std::string> found;
    for (const auto& user : ChannelAuditData(oil, false).users) found.push_back(user.name.toUtf8());
    EXPECT_THAT(found, UnorderedElementsAre("LSD 1", "Oil Lamp"));
}

TEST_F(ChannelAudits, ZoomAroundThePointerAndBringTheSelectionIntoView) {
    auto* const graph = new ChannelAuditGraph(frame);
    graph->setData(auditOf(1, std::vector(40, -1)));
    settle();
    graph->setZoom(2);
    const wxRect box = graph->layout().boxes[0].area;
    // Box 1 is the audited channel, since there is one input. Its corner serves as the pointer
    // position, so it should stay in place when the zoom goes from 2 to 3, apart from two pixels
    // of rounding.
    const wxPoint point = graph->toWindow(graph->layout().boxes[1].area).GetPosition();
    graph->zoomAround(3, point);
    const wxPoint moved = graph->toWindow(graph->layout().boxes[1].area).GetPosition() - point;
    EXPECT_LE(std::abs(moved.x) + std::abs(moved.y), 2);
    graph->setZoom(100);
    EXPECT_EQ(graph->zoom(), 8);

    graph->setZoom(1);
    // This point lies in the margin outside the boxes. The first key then selects the audited
    // channel and the second one its input, which must be scrolled into view.
    click(*graph, {2, 2});
    press(WXK_LEFT);
    press(WXK_LEFT);
    EXPECT_EQ(graph->selectedBox(), 0);
    EXPECT_TRUE(graph->GetClientRect().Contains(graph->toWindow(box)));
    const int top = graph->toWindow(box).y;
    turnWheel(*graph, -1);
    drag(*graph, {10, 300}, {10, 270});
    // The drag moves the content up by 300 - 270 = 30 pixels, which leaves 40 for the step of the
    // wheel. The zoom is 1 here, so layout and window distances are equal.
    EXPECT_EQ(graph->toWindow(box).y, top - 70);

    graph->setFit(true);
    EXPECT_DOUBLE_EQ(graph->zoom(), 5.0 / 12);
    // The graph is still in fit mode, so new data must change the zoom by itself: a single box is
    // enlarged where 40 rows had to shrink.
    graph->setData(auditOf(0, {}));
    EXPECT_GT(graph->zoom(), 3);
}

TEST_F(ChannelAudits, BeginAtTheAuditedChannel) {
    // In the chain each user reads the one before it, which makes the graph wide. The 40 direct
    // users make it high: the audited channel is centred at y = 24 + 39 * 64 / 2 = 1272 of the
    // layout, far below the top of the window.
    const std::vector<int> none, chain{-1, 0, 1, 2, 3, 4, 5, 6}, many(40, -1);
    auto* const graph = new ChannelAuditGraph(frame);
    settle();
    const auto expectInSight = [&](const char* when) {
        const wxRect root = graph->toWindow(graph->layout().boxes[size_t(graph->layout().root)].area);
        EXPECT_TRUE(graph->GetClientRect().Contains(root)) << when << ": " << root.x << ", " << root.y;
    };
    for (const size_t inputs : {0, 40})
        for (const std::vector<int>& users : {none, chain, many}) {
            SCOPED_TRACE(testing::Message() << inputs << " inputs, " << users.size() << " users");
            graph->SetSize(840, 360);
            graph->setData(auditOf(inputs, users));
            expectInSight("at first");
            graph->SetSize(400, 200);
            expectInSight("in a smaller window");
            // The wheel first moves the view away, so that fitting has to bring the audited
            // channel back.
            turnWheel(*graph, -1);
            graph->setFit(true);
            expectInSight("fitted");
            // One graph serves all rounds, so the fit mode must be off again before the next data
            // arrives.
            graph->setFit(false);
        }
}

TEST_F(ChannelAudits, AreShownInBothThemes) {
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        auto* const dialog = new ChannelAuditDialog(frame);
        dialog->SetSize(0, 0, 1150, 420);
        dialog->setChannel(&oil);
        dialog->Show();
        // Clicks and keys need the active window, so the test stops here if the dialog doesn't
        // become active.
        ASSERT_TRUE(runUntil([&] { return dialog->IsActive(); }));
        settle();
        auto& fullChain = *findIn<qwx::CheckBox>(*dialog);
        // The first dialog starts with the box cleared and the click below ticks it. The second
        // dialog must start with it ticked, so the choice has to outlive the dialog.
        EXPECT_EQ(fullChain.GetValue(), mode == qwx::ThemeMode::Dark);
        if (!fullChain.GetValue()) click(fullChain);
        // Volts, Oil and the five users of the full chain make 1 + 1 + 5 = 7 boxes.
        EXPECT_EQ(findIn<ChannelAuditGraph>(*dialog)->layout().boxes.size(), 7U);
        click(*findIn<ChannelAuditGraph>(*dialog), {2, 2});
        press(WXK_RIGHT);
        keepPicture(*dialog, mode == qwx::ThemeMode::Dark ? "channel_audit_dark" : "channel_audit_light");
        dialog->accept();
        settle();
    }
}
