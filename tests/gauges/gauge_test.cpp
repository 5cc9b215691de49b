/*
 * Exercises the properties, colours, names and drawing of gauges on a bare page, from text entered
 * into a property down to the values stored in the gauge's setup item. The fixture offers one
 * scalar channel and one box, and its helpers write and read properties as text. Edits are wrapped
 * where they must make one undo step or none; after that the property, the item or the drawn
 * pixels are compared.
 */
#include "gauges/gauge.h"

#include <future>

#include <gtest/gtest.h>
#include <wx/image.h>

#include "framework/models/message_log.h"
#include "gauges/box_gauge.h"
#include "gauges/gauge_colour_controller.h"
#include "gauges/gauge_gradient_items.h"
#include "gauges/gauge_renderer.h"
#include "graphics/fonts/font_manager.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/setup_check_algorithm.h"
#include "setup/model/setup_check_model.h"
#include "support/ui_thread.h"

namespace {

using namespace std::chrono_literals;
using quor::ColourRgba;

/// Tests on a display of 800 x 480 that supports all features that gauges share.
class Gauges : public UiThread, protected BoxSetup {
  protected:
    Gauges() : BoxSetup(DISPLAY_JW6) {}

    void enter(const char* key, const char* text) { findProperty(*box, key)->setStringValue(text); }
    std::string shown(const char* key) { return findProperty(*box, key)->getStringValue().toUtf8(); }

    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
    const std::shared_ptr<BoxGauge> box = addBox("A");
};

TEST_F(Gauges, EveryPropertyIsOneStepThatUndoTakesBack) {
    // The rows add up, since each edit is redone before the next. On the 800 x 480 display the
    // box, 30 wide, stops at left 770, and a height of 480 fits because top is 0 by then.
    // 4294967295 is the largest 32-bit unsigned number.
    const struct {
        const char *key, *entered, *kept;
    } edits[] = {
        {"gauge/displayName", "Left", "Left"},
        {"gauge/left", "790", "770"},
        {"gauge/top", "-5", "0"},
        {"gauge/width", "0", "1"},
        {"gauge/height", "500", "480"},
        {"gauge/input", "Oil", "Oil"},
        {"gauge/visibilityInput", "Oil", "Oil"},
        {"gauge/visibilityDefault", "0", "0"},
        {"gauge/fillColour", "#102030", "#102030"},
        {"gauge/enableAA", "No", "No"},
        {"gauge/enableAA", "Default", "Default"},
        {"gauge/colourSourceInput", "Oil", "Oil"},
        {"gauge/warning3Source", "Oil", "Oil"},
        {"gauge/warning3Comparator", "<=", "<="},
        {"gauge/warning3Threshold", "2.5", "2.5"},
        {"gauge/warning3Tolerance", "0.5", "0.5"},
        {"gauge/warning3Colour", "#FF8000", "#FF8000"},
        {"gauge/warning3FlashRate", "4294967295", "4294967295"},
    };
    for (const auto& [key, entered, kept] : edits) {
        SCOPED_TRACE(key);
        ASSERT_TRUE(findProperty(*box, key));
        const std::string before = shown(key);
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { enter(key, entered); }));
        EXPECT_EQ(shown(key), kept);
        // Entering the same text again must leave no step even if it was corrected: 790 ends at
        // 770 once more.
        EXPECT_TRUE(changesNothing(*setup, [&] { enter(key, entered); }));
        page.redraws = 0;
        history.undo();
        EXPECT_EQ(shown(key), before);
        EXPECT_GE(page.redraws, 1);
        history.redo();
    }
    // Default is stored by having no value at all, not as a third one.
    EXPECT_FALSE(box->item()->hasValue(VID_ENABLE_AA_SHAPE));
    EXPECT_EQ(box->item()->getValueOr<double>(VID_WARNING_3_TOLERANCE, 0), 0.5);
    EXPECT_EQ(box->item()->getValueOr<uint8_t>(VID_WARNING_3_COMPARATOR, 0), 5);
    EXPECT_EQ(box->item()->getReference(RID_WARNING_3_SOURCE), oil.item());
}

TEST_F(Gauges, ADisplayOffersOnlyWhatItCanAndEveryRowHasALabel) {
    for (const FlatProperty& row : box->properties().list().rows())
        EXPECT_FALSE(row.property->getLabel().empty()) << row.property->getName();
    BoxSetup plain(DISPLAY_JW24);
    EXPECT_EQ(propertyKeys(*plain.addBox("A")),
              "name displayName left top width height input inputFilter fillColour");
    EXPECT_EQ(propertyKeys(*plain.model.group(plain.list("A"))),
              "name left top width height displayName input inputFilter fillColour");
}

TEST_F(Gauges, StayInsideTheDisplayWhenEditedButLoadAsTheyAre) {
    const auto centred = addBox("B", {100, 100, 40, 10}, GAUGE_TEXT);
    // The position of this type is the middle of its upper edge. The move is cut so that the
    // rectangle stays inside: left 0 puts the position at 40 / 2 = 20, and 480 - 10 = 470 is the
    // lowest top.
    centred->moveBy({-500, 500});
    EXPECT_EQ(centred->position(), wxPoint(20, 470));
    EXPECT_EQ(centred->boundingRect(), wxRect(0, 470, 40, 10));

    const auto square = addBox("C", {0, 0, 30, 30}, GAUGE_ROUND_TACHO);
    // This type is square and stores one size, so setting either side changes both and no
    // VID_SIZEY is written.
    square->setWidth(60);
    EXPECT_EQ(square->boundingRect(), wxRect(0, 0, 60, 60));
    square->setHeight(50);
    EXPECT_EQ(square->item()->getValueOr<uint16_t>(VID_SIZE, 0), 50);
    EXPECT_FALSE(square->item()->hasValue(VID_SIZEY));

    box->item()->insertValueT<int16_t>(VID_POSX, -70);
    EXPECT_EQ(box->position(), wxPoint(-70, 20));
    // In batch mode setRect neither constrains the rectangle nor asks the page to redraw.
    setup->setBatch(true);
    page.redraws = 0;
    box->setRect({900, 0, 1000, 10});
    EXPECT_EQ(box->boundingRect(), wxRect(900, 0, 1000, 10));
    EXPECT_EQ(page.redraws, 0);
}

TEST_F(Gauges, TheCheckStoresACorrectedPositionInTheLastStep) {
    struct Check : SetupCheckAlgorithm {
        using SetupCheckAlgorithm::SetupCheckAlgorithm;
        void run() override {}
    };
    SetupCheckModel checks(*setup);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        addBox("B", {790, -3, 30, 30});
        const SetupCheckUpdateScope run(checks, checks.algorithm<Check>());
        // B reaches 790 + 30 = 820 and starts above the display, so it is put at (770, 0). The
        // correction joins the step that added B, and A, which fits, gives no message.
        for (const auto& gauge : model.allGauges()) gauge->validate(checks);
    }));
    EXPECT_EQ(named('B')->position(), wxPoint(770, 0));
    ASSERT_EQ(checks.rowCount(), 1);
    EXPECT_EQ(checks.rows()[0]->message,
              page.displayName() + ": Box1: Position constrained to fit gauge inside the display area");
}

TEST_F(Gauges, TheNameFollowsTheInputWhoseFiltersStay) {
    EXPECT_FALSE(findProperty(*box, "gauge/name")->isEditable());
    enter("gauge/input", "Oil");
    EXPECT_EQ(box->name(), "Shape: Oil");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { channels.renameChannel(oil, "Water"); }));
    EXPECT_EQ(box->item()->getString(VID_NAME), "Shape: Water");
    history.undo();
    EXPECT_EQ(box->name(), "Shape: Oil");

    add(ChannelKind::Scalar, "Fuel");
    InputModifierChain chain(box->item(), RID_CHANNEL);
    {
        const SetupUndoScope step(*setup, "Filter");
        chain.addFilter();
    }
    // The filter belongs to the gauge's input and not to the channel, so it must survive the
    // change from Oil to Fuel.
    enter("gauge/input", "Fuel");
    EXPECT_EQ(box->name(), "Shape: Fuel");
    EXPECT_EQ(chain.filters().size(), 1u);
    const auto copy = model.pasteItem(*getPageItem(*setup->clone(), 1)->itemAt(TID_GAUGE, 0));
    EXPECT_NE(InputModifierChain(copy->item(), RID_CHANNEL).filters(), chain.filters());

    // A missing channel leaves the last known name, even after a reload; clearing the input is
    // what shortens it to Shape.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { channels.findByName("Fuel")->remove(); }));
    box->reloadFromItem();
    EXPECT_EQ(box->name(), "Shape: Fuel") << "Fuel may come back";
    enter("gauge/input", "");
    EXPECT_EQ(box->name(), "Shape");
    EXPECT_EQ(box->item()->getString(VID_NAME), "Shape");
}

TEST_F(Gauges, TheNameComesBackTogetherWithTheChannel) {
    enter("gauge/input", "Oil");
    {
        const SetupUndoScope step(*setup, "Delete");
        enter("gauge/input", "");
        // The input is cleared before the channel goes. Undo runs backwards, so the channel is
        // there again when the input is restored and the name can be built from it.
        oil.remove();
    }
    EXPECT_EQ(box->name(), "Shape");
    history.undo();
    EXPECT_EQ(box->name(), "Shape: Oil");
    history.redo();
    EXPECT_EQ(box->name(), "Shape");
}

TEST_F(Gauges, TheLastActiveWarningWinsOverTheColourSource) {
    for (const char* key : {"gauge/colourSourceInput", "gauge/warning1Source", "gauge/warning4Source"})
        enter(key, "Oil");
    enter("gauge/warning1Comparator", ">");
    enter("gauge/warning1Colour", "#000001");
    enter("gauge/warning4Comparator", "<>");
    enter("gauge/warning4Colour", "#000004");
    EXPECT_EQ(box->shownColour(), ColourRgba());

    // Previews change the shown colour without touching the setup. 16711680 is 0xFF0000, pure red;
    // warning 1 then covers the colour source, and warning 4 covers warning 1 although both are
    // active.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        enter("gauge/colourSourcePreview", "16711680");
        EXPECT_EQ(box->shownColour(), ColourRgba(255, 0, 0));
        enter("gauge/warning1Preview", "1");
        EXPECT_EQ(box->shownColour(), ColourRgba(0, 0, 1));
        enter("gauge/warning4Preview", "0");
        EXPECT_EQ(box->shownColour(), ColourRgba(0, 0, 4));
    }));

    EXPECT_FALSE(model.isAnimated());
    enter("gauge/warning4FlashRate", "500");
    EXPECT_TRUE(model.isAnimated());
    const auto blueAt = [&](std::chrono::milliseconds time) {
        return box->colourController()
            .colour({0, 1}, 255, GaugeColourController::Clock::time_point(time))
            ->blue;
    };
    // With a flash rate of 500, warning 4 is still shown at 3500 ms and gone at 3501, where
    // warning 1 shows through.
    EXPECT_EQ(std::tuple(blueAt(3000ms), blueAt(3500ms), blueAt(3501ms)), std::tuple(4, 4, 1));

    enter("gauge/warning4Source", "");
    EXPECT_FALSE(findProperty(*box, "gauge/warning4Preview")->isVisible());
    EXPECT_TRUE(findProperty(*box, "gauge/warning1Preview")->isVisible());
    EXPECT_EQ(box->shownColour(), ColourRgba(0, 0, 1));
}

TEST_F(Gauges, AWarningWhoseSourceIsMissingCanBeSet) {
    enter("gauge/warning1Source", "Oil");
    // The reference to the removed channel still counts as a source, so the rows stay visible and
    // editable until the source is cleared.
    oil.remove();
    enter("gauge/warning1Comparator", ">");
    EXPECT_TRUE(findProperty(*box, "gauge/warning1Comparator")->isVisible());
    EXPECT_EQ(shown("gauge/warning1Comparator"), ">");
    enter("gauge/warning1Source", "");
    EXPECT_FALSE(findProperty(*box, "gauge/warning1Comparator")->isVisible());
}

TEST_F(Gauges, ANewWarningTakesThePagesColourForIt) {
    const auto colour = [&] { return box->item()->getColour(VID_WARNING_2_RGB, {}); };
    page.look.warning = {250, 1, 2};
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { enter("gauge/warning2Source", "Oil"); }));
    EXPECT_EQ(colour(), ColourRgba(250, 1, 2));
    enter("gauge/warning2Comparator", ">");
    enter("gauge/warning2Preview", "1");
    EXPECT_EQ(box->shownColour(), ColourRgba(250, 1, 2));

    enter("gauge/warning2Colour", "#000000");
    // The page's colour is for a warning that has none yet, so setting the source again must leave
    // the entered black alone.
    for (const char* const source : {"", "Oil"}) enter("gauge/warning2Source", source);
    EXPECT_EQ(colour(), ColourRgba()) << "the user has chosen it";
}

TEST_F(Gauges, AColourMapTurnsTheSourcesValueIntoAColour) {
    auto& row = dynamic_cast<quor::TypedProperty<ColourGradient>&>(
        *findProperty(*box, "gauge/colourSourceColourMap"));
    EXPECT_FALSE(row.isVisible());
    enter("gauge/colourSourceInput", "Oil");
    enter("gauge/colourSourcePreview", "100");
    EXPECT_TRUE(row.isVisible());

    ColourGradient map;
    map.addStop({{10, 0, 0}, 0});
    map.addStop({{0, 20, 0}, 1});
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { row.assignValue(map); }));
    // With the map, 100 gives the colour of the last stop. Without one, the value itself is the
    // colour number, so 100 is blue 100.
    EXPECT_EQ(box->shownColour(), ColourRgba(0, 20, 0));
    EXPECT_EQ(shown("gauge/colourSourceInput"), "Oil");
    history.undo();
    EXPECT_EQ(box->shownColour(), ColourRgba(0, 0, 100));
}

TEST(WarningLevels, CompareWithTheirTolerance) {
    // Compares the values 8, 9, 10, 11, 12 and NaN with 10, with a tolerance of 1.
    const char* const expected[] = {"......", "xx....", "...xx.", "..x...",
                                    "xx.xx.", "xxxx..", ".xxxx.", "......"};
    // Codes 5 and 6 are met up to 10 + 1 and from 10 - 1; the strict comparisons, 1 and 2, and
    // equality, 3 and 4, ignore the tolerance. Codes 0 and 7 are never met, and NaN meets none,
    // not even the inequality of code 4.
    for (int code = 0; code < 8; ++code) {
        const WarningLevel level{.comparator = Comparator(code), .threshold = 10, .tolerance = 1};
        std::string met;
        for (const double value : {8.0, 9.0, 10.0, 11.0, 12.0, std::nan("")})
            met += level.isMetBy(value) ? 'x' : '.';
        EXPECT_EQ(met, expected[code]) << code;
    }
}

TEST_F(Gauges, AGroupEditsAllItsMembers) {
    const auto other = addBox("B", {100, 100, 10, 10});
    other->setValue(other->fill, {1, 2, 3});
    const auto group = model.group(list("AB"));
    EXPECT_FALSE(findProperty(*group, "gauge/fillColour")->hasCommonValue());
    EXPECT_TRUE(
        isOneUndoStep(*setup, [&] { findProperty(*group, "gauge/fillColour")->setStringValue("#0000FF"); }));
    EXPECT_EQ(box->fill.value(), ColourRgba(0, 0, 255));
    // Moving the group's left edge from 10 to 15 shifts its members by 5, so B goes from 100 to
    // 105.
    findProperty(*group, "gauge/left")->setStringValue("15");
    EXPECT_EQ(other->position(), wxPoint(105, 100));
    findProperty(*group, "gauge/warning2Source")->setStringValue("Oil");
    EXPECT_TRUE(findProperty(*group, "gauge/warning2Colour")->isVisible());

    // Once B has left the group, edits of the group's properties must pass it by: it keeps the
    // blue from before.
    model.insertGauges(quor::ModelDrop::Into, model.root(), list("B"));
    findProperty(*group, "gauge/fillColour")->setStringValue("#00FF00");
    EXPECT_EQ(box->fill.value(), ColourRgba(0, 255, 0));
    EXPECT_EQ(other->fill.value(), ColourRgba(0, 0, 255));
}

TEST_F(Gauges, PropertiesExpireWithTheirGauge) {
    quor::RCPtr<quor::Property> row(findProperty(*addBox("B"), "gauge/warning1Threshold"));
    // Undo removes B while the row is still held here. An expired row has to ignore what is
    // entered.
    history.undo();
    EXPECT_TRUE(row->isExpired());
    EXPECT_TRUE(changesNothing(*setup, [&] {
        row->updateVisible();
        row->setStringValue("5");
    }));

    std::shared_ptr<Gauge> survivor;
    {
        BoxSetup closed(DISPLAY_JW6);
        survivor = closed.addBox("A");
        row = findProperty(*survivor, "gauge/left");
    }
    EXPECT_TRUE(row->isExpired());
    EXPECT_EQ(propertyKeys(*survivor), "");
}

TEST_F(Gauges, AFontsOffsetsMoveTheGaugeAgainstThem) {
    GaugeFont font("Arial", 14), shifted = font;
    shifted.offsetX = 3;
    shifted.offsetY = -2;
    EXPECT_FALSE(box->setFontKeepingPosition(font, GaugeFont(), *box->item()));
    // The gauge moves by the opposite of the offsets, from (10, 20) to (10 - 3, 20 + 2), so what
    // it draws stays where it was.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { box->setFontKeepingPosition(font, shifted, *box->item()); }));
    EXPECT_EQ(box->position(), wxPoint(7, 22));
    EXPECT_EQ(GaugeFont(*box->item()), shifted);
}

TEST_F(Gauges, FillAndBackgroundGradientsHaveAnItemEach) {
    using enum ColourGradient::FillType;
    ColourGradient fill, background, rainbow;
    rainbow.setStyle(ColourGradient::Style::Colour7);
    EXPECT_TRUE(changesNothing(*setup, [&] { setGaugeGradient(*box, fill, Fill, {}); }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { setGaugeGradient(*box, fill, Fill, rainbow); }));
    // The call above has put the rainbow into fill, so the background gets the same gradient.
    // Removing the fill next must leave the background's item, the one that is counted.
    setGaugeGradient(*box, background, Background, fill);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { setGaugeGradient(*box, fill, Fill, {}); }));
    EXPECT_EQ(box->item()->itemCount(TID_COLOUR_GRADIENT), 1u);
    EXPECT_EQ(loadGaugeGradient(*box->item(), Fill), fill);
    EXPECT_EQ(loadGaugeGradient(*box->item(), Background), background);
}

TEST_F(Gauges, WorkersLoadAndDrawAPageAndTheirMessagesComeLater) {
    const auto stranger = addBox("U", {5, 6, 10, 10});
    model.group({stranger});
    stranger->item()->insertValueT<uint16_t>(VID_GAUGE, 99);
    box->item()->insertValueT<uint16_t>(VID_GAUGE, GAUGE_CAMERA);
    messageList().clear();

    std::vector<std::future<int>> workers;
    for (int worker = 0; worker < 8; ++worker) {
        // The capture clones the setup on this thread before the worker starts, so the workers
        // share no setup, page or font manager.
        workers.push_back(std::async(std::launch::async, [copy = setup->clone()] {
            BarePage own(*copy, 1);
            BoxModel gauges(own);
            gauges.reload();
            FontManager fonts;
            wxImage image(40, 40);
            GaugeRenderer renderer(fonts);
            renderer.attachBitmap(image);
            gauges.drawPage(renderer);
            // The gauge covers 5 to 14 across and 6 to 15 down. Two of its corners are expected
            // red, while the pixel left of it and one inside stay dark, as with a frame that is
            // not filled.
            return image.GetRed(5, 6) + image.GetRed(14, 15) + image.GetRed(4, 6) + image.GetRed(8, 8);
        }));
    }
    for (auto& worker : workers) EXPECT_EQ(worker.get(), 2 * 255);
    // All workers are done, but their messages wait until the posted calls run; then there is one
    // per worker.
    EXPECT_EQ(messageList().rowCount(), 0);
    runPosted();
    ASSERT_EQ(messageList().rowCount(), 8);
    EXPECT_EQ(messageList().getText({0, 1}), "Error");
}

TEST(PreviewLimits, SpanTheScaleInAscendingOrder) {
    // A thousandth of the span is 8, 0.1 or 0.5, and 8 is raised to a step of 10. Limits given in
    // descending order are swapped, and equal ones give step 0. The lights end at 20 + 10 x -50 =
    // -480.
    EXPECT_EQ(scaleBuddyTraits(0, 8000), (qwx::BuddyTraits{0, 8000, 10}));
    EXPECT_EQ(scaleBuddyTraits(100, 0), (qwx::BuddyTraits{0, 100, 0.1}));
    EXPECT_EQ(scaleBuddyTraits(5, 5), (qwx::BuddyTraits{5, 5, 0}));
    EXPECT_EQ(lightsBuddyTraits(20, -50, 10), (qwx::BuddyTraits{-480, 20, 0.5}));
}

} // namespace
