/*
 * Checks what becomes of properties that outlive the set they were added to, and how refused
 * values are reported. Clearing the set makes its properties expire, along with the proxies that
 * show them; reading, writing, loading and making editors must then leave the variables alone.
 * Further checks cover one report for several failures and the texts of real numbers.
 */
#include <gmock/gmock.h>

#include "framework/serial/xml/archive_xml.h"
#include "support/ui_thread.h"
#include "test_document.h"
#include "widgets/properties/colour_property_policy.h"
#include "widgets/properties/multi_properties.h"
#include "widgets/properties/property_errors.h"
#include "widgets/properties/real_property_policy.h"

using quor::Property;
using quor::RCPtr;

namespace {

class PropertyLifetimes : public UiThread {
  protected:
    TestDocument document;
    Properties set{&document};
    double scale = 2;
    quor::ColourRgba colour{1, 2, 3};

    template <class T, class Policy>
    RCPtr<Property> add(const char* name, quor::PropertyAccessor<T> accessor, const Policy& policy) {
        return set.addAccessorProperty(accessor, policy,
                                       std::make_shared<PropInfo>(quor::PropertyDescription(name, name),
                                                                  PropCategory{"Data", "data", {}}));
    }
};

TEST_F(PropertyLifetimes, ThoseThatAreClearedAwayExpireWithTheirProxies) {
    // The reference keeps the property alive after the set is cleared, so that it can still be
    // called.
    const RCPtr<Property> property = add("scale", quor::variableAccessor(scale), quor::RealPropertyPolicy());
    MultiProperties shown;
    shown.include(set);
    set.clear();
    property->setStringValue("3");
    EXPECT_EQ(2, scale);
    Property& proxy = *shown.tree().findProperty("scale");
    EXPECT_TRUE(proxy.isExpired());
    // Column 1 of the first row below the first heading, which is the value of the expired proxy.
    EXPECT_EQ("", shown.tree().getText(shown.tree().index(0, 1, shown.tree().index(0, 0))));
    EXPECT_EQ(nullptr, proxy.createEditor(nullptr, nullptr));
    EXPECT_EQ(nullptr, property->createEditor(nullptr, nullptr));
}

TEST_F(PropertyLifetimes, ExpiredOnesIgnoreWhatIsLoaded) {
    const RCPtr<Property> properties[] = {
        add("scale", quor::variableAccessor(scale), quor::RealPropertyPolicy()),
        add("colour", quor::variableAccessor(colour), quor::ColourPropertyPolicy())};
    set.clear();
    quor::ArchiveXml archive(quor::ArchiveMode::Load);
    // Holds a value both as an attribute and as an element, for whichever way a property loads. If
    // one were read, the scale would become 3 or the colour red.
    archive.fromString("<any value=\"3\"><value>#FF0000</value></any>");
    const quor::ArchiveScope element("any", archive);
    for (const auto& property : properties) property->serialize(archive);
    EXPECT_EQ(2, scale);
    EXPECT_EQ(quor::ColourRgba(1, 2, 3), colour);
}

TEST_F(PropertyLifetimes, ObjectsThatAllRefuseAValueAreReportedOnceAfterTheStep) {
    const auto refusing =
        quor::functionAccessor([] { return 1.0; }, [](double) { throw quor::Exception("locked"); });
    std::vector<Property*> members;
    // Plain pointers suffice, as the set keeps the properties.
    for (int object = 0; object < 5; ++object)
        members.push_back(add("scale", refusing, quor::RealPropertyPolicy()).get());
    std::vector<std::size_t> endedSteps;
    // Notes how many steps the document has at each report. A single entry of 1 means one report
    // for five failures, made when the step was already recorded.
    quor::setPropertyErrorHandler(
        [&](const std::exception&) { endedSteps.push_back(document.steps.size()); });
    members.front()->createMultiProperty(members)->setStringValue("2");
    // The handler refers to local variables, so it has to be removed before they go.
    quor::setPropertyErrorHandler({});
    EXPECT_THAT(endedSteps, testing::ElementsAre(1));
}

TEST(RealTexts, ShowTheDigitsThatMatter) {
    // 0.1 + 0.2 is slightly more than 0.3, and 0.1f is not quite 0.1 as a double; neither error
    // may show. The digits of 2.000001 and the twelve of 2 to the power of -16 are real and must
    // stay.
    const std::pair<double, const char*> cases[] = {
        {2.000001, "2.000001"},         {0.1 + 0.2, "0.3"}, {0.1f, "0.1"}, {1234567, "1234567"},
        {0x1p-16, "1.52587890625e-05"}, {1e300, "1e+300"}};
    for (const auto& [value, text] : cases) EXPECT_EQ(text, quor::RealPropertyPolicy().toText(value));
}

} // namespace
