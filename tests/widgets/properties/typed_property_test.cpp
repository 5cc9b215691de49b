/*
 * Tests properties that read and write through accessors, alone and merged over several objects. A
 * text passes the policy, is compared with the present value, and is written within an undo step
 * if it is new; afterwards valueChanged tells the value. Car counts its successful writes and
 * refuses speeds above 300, while TestDocument records the names of the steps. The later tests
 * merge the properties of three cars with createMultiProperty and check shared values, joint undo
 * steps and collected signals.
 */
#include "widgets/properties/typed_property.h"

#include <cmath>

#include "framework/serial/xml/archive_xml.h"
#include "support/ui_thread.h"
#include "widgets/properties/bool_policies.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/properties/property_errors.h"
#include "widgets/properties/real_property_policy.h"
#include "widgets/properties/string_policies.h"
#include "widgets/properties/test_document.h"

using quor::ArchiveMode;
using quor::ArchiveXml;
using quor::makeAccessorProperty;
using quor::Property;
using quor::PropertyDescription;
using quor::RCPtr;
using quor::String;

namespace {

const auto description = std::make_shared<const PropertyDescription>("speed", "Speed", "How fast");

// As a guarded object it lets a property notice its end, which a plain variable can't do.
class Car : public quor::GuardedObject {
  public:
    explicit Car(double speed = 0) : speed(speed) {}
    double getSpeed() const { return speed; }
    void setSpeed(double value) {
        // The throw comes before the assignment, so a refused speed changes neither the value nor
        // the count.
        if (value > 300) throw std::runtime_error("too fast");
        speed = value;
        ++writes;
    }

    double speed;
    int writes = 0;
};

auto speedOf(Car& car, quor::UndoTarget* document = nullptr) {
    return makeAccessorProperty(quor::objectAccessor(&car, &Car::getSpeed, &Car::setSpeed), description,
                                quor::RealPropertyPolicy(), document);
}

// The list must not be empty, since its first property makes the merged one. The result is null if
// the properties can't be merged.
RCPtr<Property> merged(const std::vector<Property*>& properties) {
    return properties.front()->createMultiProperty(properties);
}

/// Collects the reports of failed writes while it lives.
struct Reports {
    std::vector<std::string> texts;

    // The handler holds a pointer to this object and is set for the whole program, so the
    // destructor has to remove it.
    Reports() {
        quor::setPropertyErrorHandler([this](const auto& failure) { texts.push_back(failure.what()); });
    }
    ~Reports() { quor::setPropertyErrorHandler({}); }
};

} // namespace

TEST(TypedProperty, WritesOnlyWhatIsNew) {
    Car car(5);
    TestDocument document;
    const auto speed = speedOf(car, &document);
    std::vector<double> told;
    speed->valueChanged.connect([&](double value) { told.push_back(value); });
    // "5" is the present value and "abc" has no number, so neither is written, and no undo step is
    // opened for them. NaN is unequal even to itself and therefore counts as new both times.
    for (const char* const text : {"5", "abc", "7.5", "7.5", "nan", "nan"}) speed->setStringValue(text);
    EXPECT_EQ(3, car.writes) << "7.5 once, but NaN each time";
    EXPECT_EQ(3u, told.size());
    EXPECT_EQ((std::vector<String>{"Set Speed to 7.5", "Set Speed to nan", "Set Speed to nan"}),
              document.steps);
}

TEST(TypedProperty, ExpiresWithItsObject) {
    auto car = std::make_unique<Car>(5);
    TestDocument document;
    const auto speed = speedOf(*car, &document);
    EXPECT_FALSE(speed->isExpired());
    car.reset();
    EXPECT_TRUE(speed->isExpired());
    // Writes and notifications after the end of the car do nothing, and they leave no undo step
    // behind. Reading the typed value throws, since there is nothing to return.
    speed->setStringValue("7");
    speed->setVariant(7);
    speed->notifyValueChanged();
    EXPECT_TRUE(document.steps.empty());
    EXPECT_THROW(speed->getValue(), quor::ObjectExpiredException);

    double variable = 5;
    const auto ended =
        makeAccessorProperty(quor::variableAccessor(variable), description, quor::RealPropertyPolicy());
    ended->setVariant(6.5);
    // A variable has no end that the property could notice, so it has to be told; the 7 is then
    // dropped.
    ended->expire();
    ended->setVariant(7);
    EXPECT_EQ(6.5, variable);
}

TEST(TypedProperty, ReadsOnlyWhatHasNoSetter) {
    const auto text =
        makeAccessorProperty(quor::fixedAccessor(String("shown")), description, quor::StringPropertyPolicy());
    EXPECT_FALSE(text->isEditable());
    // Without a setter, a write is ignored silently and doesn't throw.
    text->setStringValue("other");
    text->setVariant("other");
    EXPECT_EQ("shown", text->getStringValue());
}

TEST(TypedProperty, NamesItsUndoSteps) {
    // Up to 16 characters are shown in full; a longer value is cut to 13 and an ellipsis.
    // Characters count, not bytes: the umlauts are cut after the 13th letter too.
    const struct {
        const char* value;
        const char* step;
    } cases[] = {
        {"1234567890123456", "Set Speed to 1234567890123456"},
        {"12345678901234567", "Set Speed to 1234567890123…"},
        {"äöüäöüäöüäöüäöüäöü", "Set Speed to äöüäöüäöüäöüä…"},
    };
    String text;
    for (const auto& [value, step] : cases) {
        TestDocument document;
        makeAccessorProperty(quor::variableAccessor(text), description, quor::StringPropertyPolicy(),
                             &document)
            ->setStringValue(value);
        EXPECT_EQ(std::vector<String>{step}, document.steps);
    }

    bool isFast = false;
    TestDocument document;
    const auto box = makeAccessorProperty(quor::variableAccessor(isFast), description,
                                          quor::BoolPropertyPolicy(), &document);
    // The variable starts as false, so true has to come first: setting false at once would be no
    // change and leave no step.
    for (const bool isOn : {true, false}) box->setVariant(isOn);
    EXPECT_EQ((std::vector<String>{"Set Speed to On", "Set Speed to Off"}), document.steps);
}

TEST(TypedProperty, MayEndWithItsOwnEdit) {
    TestDocument document;
    RCPtr<Property> text;
    String written;
    // Drops the last reference to the property from within its own write. The assignment that
    // follows still needs the function and its argument, so both have to survive until the write
    // returns.
    const auto write = [&text, &written](const String& value) {
        text.reset();
        written = value;
    };
    text = makeAccessorProperty(quor::functionAccessor([] { return String(); }, write), description,
                                quor::StringPropertyPolicy(), &document);
    text->setStringValue("last");
    EXPECT_FALSE(text);
    EXPECT_EQ("last", written);
    // The step is still finished, but under a general name instead of one with the label and the
    // value.
    EXPECT_EQ(std::vector<String>{"Property Change"}, document.steps);
}

TEST(TypedProperty, ReportsAFailedWriteAndShowsTheKeptValue) {
    Car car(5);
    const Reports reports;
    const auto speed = speedOf(car);
    double shown = 0;
    speed->valueChanged.connect([&](double value) { shown = value; });
    // The exception doesn't leave setStringValue but goes to the handler. The property then tells
    // the kept value, so that a view showing 301 can return to 5; shown starts at 0 to make this
    // visible.
    speed->setStringValue("301");
    EXPECT_EQ(std::vector<std::string>{"too fast"}, reports.texts);
    EXPECT_EQ(5, shown);
}

TEST(TypedProperty, StoresNumbersExactlyAndKeepsWhatIsMissing) {
    Car car(123456.789);
    const auto speed = speedOf(car);
    EXPECT_EQ("123456.789", speed->getStringValue());

    ArchiveXml stored(ArchiveMode::Store);
    {
        // The scope closes the element before the text is taken.
        const quor::ArchiveScope element("speed", stored);
        speed->serialize(stored);
    }
    const std::string document = stored.toStdString();
    EXPECT_NE(std::string::npos, document.find("<speed value=\"123456.789\"/>")) << document;

    ArchiveXml archive(ArchiveMode::Load);
    archive.fromString("<without/><with value=\"0.1\"/>");
    // The element without a value has to be first, while the car still has the speed that must be
    // kept.
    for (const auto& [element, value] : {std::pair("without", 123456.789), std::pair("with", 0.1)}) {
        const quor::ArchiveScope scope(element, archive);
        speed->serialize(archive);
        EXPECT_EQ(value, car.speed);
    }
}

class MultiPropertyTest : public UiThread {
  protected:
    TestDocument document;
    Car first{5};
    Car second{6};
    Car third{5};
    RCPtr<Property> ofFirst = speedOf(first, &document);
    RCPtr<Property> ofSecond = speedOf(second, &document);
    RCPtr<Property> ofThird = speedOf(third, &document);
};

TEST_F(MultiPropertyTest, EditsAllObjectsInOneUndoStep) {
    const RCPtr<Property> all = merged({ofFirst.get(), ofSecond.get(), ofThird.get()});
    EXPECT_TRUE(all->isMulti());
    EXPECT_FALSE(all->hasCommonValue());
    // Without a common value, the first property's value is shown.
    EXPECT_EQ("5", all->getStringValue());

    // The shown value can still be an edit: it is new for the second car, and that car alone is
    // written.
    all->setStringValue("5");
    EXPECT_TRUE(all->hasCommonValue());
    EXPECT_EQ(5, second.speed);
    EXPECT_EQ(0, first.writes + third.writes) << "they had the value";
    // Now the cars agree on 5, so this is no change and adds no step.
    all->setStringValue("5");
    all->setStringValue("8");
    EXPECT_EQ((std::vector<String>{"Set Speed to 5", "Set Speed to 8"}), document.steps);
    EXPECT_EQ(24, first.speed + second.speed + third.speed);
}

TEST_F(MultiPropertyTest, CountsNoNumberAsOneValue) {
    // In this comparison two NaNs are the same value, although a write of NaN over NaN counts as a
    // change.
    first.speed = second.speed = std::numeric_limits<double>::quiet_NaN();
    EXPECT_TRUE(merged({ofFirst.get(), ofSecond.get()})->hasCommonValue());
    EXPECT_FALSE(merged({ofFirst.get(), ofThird.get()})->hasCommonValue());
}

TEST_F(MultiPropertyTest, TellsOnceOfAllChanges) {
    const RCPtr<Property> all = merged({ofFirst.get(), ofSecond.get()});
    int changes = 0;
    all->changed.connect([&] { ++changes; });
    // Both properties report a change, but the merged one waits for the posted call and signals
    // once. Without runPosted the count would be too early.
    for (const auto& property : {ofFirst, ofSecond}) property->notifyValueChanged(); // like Undo
    runPosted();
    EXPECT_EQ(1, changes);
    all->setStringValue("8");
    runPosted();
    EXPECT_EQ(2, changes);
}

TEST_F(MultiPropertyTest, HoldsObjectsAndNoOtherSelections) {
    const RCPtr<Property> pair = merged({ofFirst.get(), ofSecond.get()});
    // Merging a merged property takes over the properties in it and not the pair itself, so the
    // end of the pair further below has no effect here.
    const RCPtr<Property> all = merged({pair.get(), ofThird.get()});
    // One disabled property disables the merged one, whereas one hidden property doesn't hide it.
    ofFirst->setEnabled(false);
    EXPECT_FALSE(all->isEnabled());
    ofFirst->setVisible(false);
    EXPECT_TRUE(all->isVisible());
    ofFirst->expire();
    EXPECT_EQ("6", all->getStringValue()) << "the next one's value";
    pair->expire();
    // Expired properties are left out of a write, so the first car keeps its 5.
    all->setStringValue("7");
    EXPECT_EQ(7, second.speed);
    EXPECT_EQ(5, first.speed);
    ofSecond->expire();
    ofThird->expire();
    EXPECT_TRUE(all->isExpired());
}

TEST_F(MultiPropertyTest, MergesOnlyWhatIsAlike) {
    short number = 5;
    // The description is the same as that of the speed, so the differing type is what prevents the
    // merge.
    const RCPtr<Property> whole = makeAccessorProperty(quor::variableAccessor(number), description,
                                                       quor::BoundedIntPolicy::fullRange<short>());
    EXPECT_FALSE(merged({ofFirst.get(), whole.get()}));
    EXPECT_FALSE(whole->equals(*ofFirst));
    EXPECT_TRUE(ofFirst->equals(*ofThird));

    const auto single =
        std::make_shared<const PropertyDescription>("name", "Name", "", PropertyDescription::singleItemOnly);
    const RCPtr<Property> alone =
        makeAccessorProperty(quor::variableAccessor(number), single, quor::BoundedIntPolicy(0, 9));
    // The singleItemOnly flag alone rules out a merge, even of a property with itself.
    EXPECT_FALSE(merged({alone.get(), alone.get()}));
}
