#include "gauges/page_scaling.h"
#include "gauges/types/drawn_setup.h"

namespace {

/// By the ends of their names.
bool isLength(const quor::Property& row) {
    constexpr const wchar_t* endings[] = {L"Radius",  L"Width",   L"/width",     L"Height",    L"/height",
                                          L"spacing", L"Spacing", L"/thickness", L"PixelSize", L"Thickness",
                                          L"centreX", L"centreY", L"Offset",     L"Length"};
    return row.getStringValue().IsNumber() && !row.getName().Contains(L"video") &&
           std::ranges::any_of(endings, [&](const wchar_t* end) { return row.getName().EndsWith(end); });
}

} // namespace

TEST(ScaledGauges, HaveEveryLengthOfTheirTypeScaled) {
    DrawnSetup drawn;
    std::set<std::string> seen;
    for (const GaugeType& type : gaugeTypes()) {
        if (!type.make || type.code == GAUGE_GROUP) continue;
        const auto gauge = drawn.addGauge(type.code, {100, 40, 160, 120});
        if (type.code == GAUGE_ARC) drawn.assign(*gauge, "Arc/autoSize", false);
        if (type.code == GAUGE_RTACHO_BMP) drawn.assign(*gauge, "Needle/autoSize", false);
        std::map<quor::String, int> before;
        std::vector<quor::RCPtr<quor::Property>> lengths;
        for (const auto& row : gauge->properties().list().rows())
            if (isLength(*row.property)) lengths.push_back(row.property);
        for (const auto& length : lengths)
            if (length->isEnabled())
                length->setStringValue(length->getName().EndsWith(L"/thickness") ? "8" : "24"); // of 24
        for (const auto& length : lengths) before[length->getName()] = int(length->getVariant().toInt64());
        const wxPoint place = gauge->position();
        {
            const SetupUndoScope step(*drawn.setup, "Scale");
            scaleGaugeItem(gauge->item().get(), PageScaling({800, 480}, {400, 240}));
        }
        EXPECT_EQ(gauge->position(), place / 2) << type.classId;
        for (const auto& [name, length] : before) {
            const int64_t now = findProperty(*gauge, name.toUtf8().c_str())->getVariant().toInt64();
            EXPECT_NEAR(double(now), length / 2.0, 0.5) << type.classId << ' ' << name.toUtf8();
            if (now != length) seen.insert(name.toUtf8());
        }
    }
    for (const char* const name : {"gauge/Arc/innerRadius", "gauge/Needle/baseWidth", "gauge/cornerRadius"})
        EXPECT_TRUE(seen.contains(name)) << name;
}
