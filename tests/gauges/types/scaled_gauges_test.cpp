/*
 * Checks how scaleGauges fits gauges to a page of another size. The tests put gauges on a
 * DrawnSetup, hand their items and a PageScaling to scaleGauges inside an undo step, and compare
 * the places and lengths found afterwards with the expected ones. Gauges that share a page go into
 * the same call, because the result for one can depend on the others.
 */
#include "gauges/page_scaling.h"
#include "gauges/types/drawn_setup.h"
#include "setup/displaytypes/display_type_info.h"

namespace {

/// True if the property is a length, which the end of its name shows.
bool isLength(const quor::Property& row) {
    // The comparison is case sensitive, hence both "Width" and "/width". The latter takes a row
    // called just "width" within its group, but not a longer name that merely ends in these
    // letters.
    constexpr const wchar_t* endings[] = {L"Radius",  L"Width",   L"/width",     L"Height",    L"/height",
                                          L"spacing", L"Spacing", L"/thickness", L"PixelSize", L"Thickness",
                                          L"centreX", L"centreY", L"Offset",     L"Length"};
    return row.getStringValue().IsNumber() && !row.getName().Contains(L"video") &&
           std::ranges::any_of(endings, [&](const wchar_t* end) { return row.getName().EndsWith(end); });
}

/// Returns the scaling from the display of a DrawnSetup to this size.
PageScaling scalingTo(wxSize size) {
    // Both are static and so outlive the call, but the next call overwrites them. Use one result
    // before asking for another.
    static DisplayTypeInfo from, to;
    from.width = 800;
    from.height = 480;
    to.width = size.x;
    to.height = size.y;
    return PageScaling(from, to);
}

} // namespace

TEST(ScaledGauges, HaveEveryLengthOfTheirTypeScaled) {
    DrawnSetup drawn;
    std::set<std::string> seen;
    for (const GaugeType& type : gaugeTypes()) {
        if (!type.make || type.code == GAUGE_GROUP) continue;
        const auto gauge = drawn.addGauge(type.code, {100, 40, 160, 120});
        // Automatic sizing is switched off here and for the needle below, so that their own
        // lengths take part; the check at the end of the test relies on it.
        if (type.code == GAUGE_ARC) drawn.assign(*gauge, "Arc/autoSize", false);
        if (type.code == GAUGE_RTACHO_BMP) drawn.assign(*gauge, "Needle/autoSize", false);
        std::map<quor::String, int> before;
        std::vector<quor::RCPtr<quor::Property>> lengths;
        for (const auto& row : gauge->properties().list().rows())
            if (isLength(*row.property)) lengths.push_back(row.property);
        // Both values are even, so halving them gives whole numbers: 24 becomes 12 and 8 becomes
        // 4.
        for (const auto& length : lengths)
            if (length->isEnabled())
                length->setStringValue(length->getName().EndsWith(L"/thickness") ? "8" : "24");
        // The lengths are read back only when all have been set, since setting one may change
        // another.
        for (const auto& length : lengths) before[length->getName()] = int(length->getVariant().toInt64());
        const wxPoint place = gauge->position();
        {
            const SetupUndoScope step(*drawn.setup, "Scale");
            scaleGauges({gauge->item().get()}, scalingTo({400, 240}));
        }
        EXPECT_EQ(gauge->position(), place / 2) << type.classId;
        for (const auto& [name, length] : before) {
            const int64_t now = findProperty(*gauge, name.toUtf8().c_str())->getVariant().toInt64();
            // Lengths that were not set may be odd: for 25 the half is 12.5, and both 12 and 13
            // pass.
            EXPECT_NEAR(double(now), length / 2.0, 0.5) << type.classId << ' ' << name.toUtf8();
            if (now != length) seen.insert(name.toUtf8());
        }
    }
    // The loop would also pass if no row counted as a length, so these names prove that real
    // lengths were found and changed.
    for (const char* const name : {"gauge/Arc/innerRadius", "gauge/Needle/baseWidth", "gauge/cornerRadius"})
        EXPECT_TRUE(seen.contains(name)) << name;
}

TEST(ScaledGauges, KeepTheGearInTheTachoOnAPageOfOtherProportions) {
    DrawnSetup drawn;
    const auto tacho = drawn.addGauge(GAUGE_ROUND_TACHO, {400, 40, 300, 300});
    const auto gear = drawn.addGauge(GAUGE_VALUE, {500, 150, 0, 0});
    const auto light = drawn.addGauge(GAUGE_SHAPE, {540, 290, 20, 10});
    const auto bar = drawn.addGauge(GAUGE_HS_BAR, {20, 100, 200, 40});
    const auto label = drawn.addGauge(GAUGE_TEXT, {20, 100, 0, 0});
    const auto scaleTo = [&](wxSize to) {
        const SetupUndoScope step(*drawn.setup, "Scale");
        std::vector<SetupItemAdaptor> items;
        for (const auto& gauge : {tacho, gear, light, bar, label}) items.emplace_back(gauge->item().get());
        scaleGauges(items, scalingTo(to));
    };
    // The label's height changes with its font, so its middle is compared and not its top.
    const int below = label->position().y + label->size().y / 2;

    scaleTo({400, 480}); // half as wide
    EXPECT_EQ(tacho->boundingRect(), wxRect(200, 115, 150, 150)) << "about its middle";
    // The gear moves with the tacho, whose middle goes from (550, 190) to (275, 190). It lay 50 to
    // the left and 40 above, so at half size it lies 25 to the left and 20 above.
    EXPECT_EQ(gear->position(), wxPoint(250, 170));
    EXPECT_EQ(light->boundingRect(), wxRect(270, 240, 10, 5));
    // Outside the tacho each direction has its own factor: x and width are halved, while y and
    // height stay.
    EXPECT_EQ(bar->boundingRect(), wxRect(10, 100, 100, 40));
    EXPECT_EQ(label->position().x, 10);
    EXPECT_NEAR(label->position().y + label->size().y / 2, below, 1) << "in the middle of its line";
}

TEST(ScaledGauges, HaveOneFactorOnAPageWhereverTheyCameFrom) {
    DrawnSetup drawn;
    std::vector<std::shared_ptr<Gauge>> page{drawn.addGauge(GAUGE_ROUND_TACHO, {20, 40, 200, 200}),
                                             drawn.addGauge(GAUGE_XHAIR, {300, 40, 200, 200})};
    const auto lamp = drawn.addGauge(GAUGE_SHAPE, {20, 300, 60, 60});
    drawn.set(*lamp, {{"Shape/shape", "Ellipse"}});
    page.push_back(lamp);
    const auto convert = [&](uint16_t from, uint16_t to) {
        const SetupUndoScope step(*drawn.setup, "Scale");
        std::vector<SetupItemAdaptor> items;
        for (const auto& gauge : page) items.emplace_back(gauge->item().get());
        scaleGauges(items, PageScaling(displayTypeInfo(from), displayTypeInfo(to)));
    };
    // The factors are 1920/800 = 2.4 across and 720/480 = 1.5 down. The smaller one holds for both
    // directions, so 200 becomes 300.
    convert(DISPLAY_JW6, DISPLAY_WZN_510); // from 800x480 to 1920x720
    for (const auto& gauge : page) EXPECT_EQ(gauge->size().x, gauge->size().y) << "it stays round";
    EXPECT_EQ(page[0]->size().x, 300);
    // The user adds another gauge of the same size on this display.
    page.push_back(drawn.addGauge(GAUGE_ROUND_TACHO, {20, 40, 300, 300}));
    // Now the factors are 2/3 across and 1 down, and the smaller one takes 300 back to 200, for
    // the gauge added here as well.
    convert(DISPLAY_WZN_510, DISPLAY_HKVX4); // 1280x720
    for (const size_t index : {0, 1, 3}) EXPECT_EQ(page[index]->size().x, 200) << index;
}

TEST(ScaledGauges, AreScaledAsEverInFrontOfAnAnimationWhichKeepsItsSize) {
    DrawnSetup drawn;
    const auto animation = drawn.addGauge(GAUGE_GIF, {0, 0, 800, 480});
    const auto bar = drawn.addGauge(GAUGE_HS_BAR, {200, 100, 200, 40});
    const auto label = drawn.addGauge(GAUGE_TEXT, {20, 100, 0, 0});
    const SetupUndoScope step(*drawn.setup, "Scale");
    animation->item()->insertValueT<uint32_t>(VID_DATA_SIZE, 9);
    const auto numberOf = [](const auto& gauge, uint16_t vid) {
        // The cast gives back the sign of a coordinate that getInteger returns as an unsigned
        // number.
        return int16_t(gauge->item()->getInteger(vid));
    };
    const int font = numberOf(label, VID_FONT_POINT_SIZE);
    scaleGauges({animation->item().get(), bar->item().get(), label->item().get()}, scalingTo({400, 240}));
    EXPECT_EQ(numberOf(animation, VID_SIZEX), 800);
    // The middle moves from 400 to 200, and half of the unchanged width is 400, so the left edge
    // is at 200 - 400.
    EXPECT_EQ(numberOf(animation, VID_POSX), -200) << "it stays centred on the page";
    EXPECT_EQ(numberOf(bar, VID_POSX), 100);
    EXPECT_EQ(numberOf(bar, VID_SIZEX), 100);
    EXPECT_EQ(numberOf(label, VID_FONT_POINT_SIZE), font / 2);
}
