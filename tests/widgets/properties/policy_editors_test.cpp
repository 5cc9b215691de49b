#include <algorithm>
#include <cmath>

#include <wx/sizer.h>

#include "support/window_test.h"
#include "widgets/core/panel.h"
#include "widgets/dialogs/file_name_property.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/knob_edit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/bool_policies.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/properties/colour_property_policy.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/properties/property_errors.h"
#include "widgets/properties/real_property_policy.h"
#include "widgets/properties/string_policies.h"

using quor::Property;
using quor::PropertyDescription;
using quor::RCPtr;
using quor::String;

namespace {

struct Gauge : quor::GuardedObject {
    String title = "Oil";
    double warning = 2.126;
    double scale = 1;
    String file = "/a.gif";
    quor::ColourRgba colour{0x10, 0x20, 0x30, 0x80};
    short left = 10;
    short top = -5;
    unsigned short pages = 1;
    unsigned mask = 31;
    unsigned count = 7;
    quor::CanId id = quor::CanId(0x7E0);
    unsigned char side = 1;
    bool visible = false;
    bool logged = false;
    quor::YesNoDefault smooth = quor::YesNoDefault::Default;
    String unit = "km/h";
};

/// Remembers a gauge before each step.
class GaugeHistory : public quor::UndoTarget {
  public:
    explicit GaugeHistory(std::vector<Gauge*> gauges) : gauges(std::move(gauges)) {}

    std::unique_ptr<quor::UndoStep> openUndoStep() override { return std::make_unique<Step>(*this); }
    int stepCount() const { return static_cast<int>(steps.size()); }
    void undo() {
        for (size_t i = 0; i < gauges.size(); ++i) gauges[i]->title = steps.back()[i];
        steps.pop_back();
    }

  private:
    struct Step : quor::UndoStep {
        explicit Step(GaugeHistory& history) : history(history) {
            if (history.openSteps++ > 0) return;
            history.steps.emplace_back();
            for (const Gauge* const gauge : history.gauges) history.steps.back().push_back(gauge->title);
        }
        ~Step() override { --history.openSteps; }
        void setName(const String&) override {}
        GaugeHistory& history;
    };

    std::vector<Gauge*> gauges;
    std::vector<std::vector<String>> steps;
    int openSteps = 0;
};

template <class T, class Policy>
RCPtr<Property> propertyOf(T& value, const Policy& policy, quor::UndoTarget* history = nullptr) {
    static const auto description = std::make_shared<const PropertyDescription>("title", "Title", "");
    return quor::makeAccessorProperty(quor::variableAccessor(value), description, policy, history);
}

const quor::ChoicePolicy<unsigned char> sides({{"Left", 1}, {"Right", 0}});

class PolicyEditors : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    Gauge gauge;
    Gauge other;

    void SetUp() override {
        settle();
        panel->SetSizer(new wxBoxSizer(wxVERTICAL));
    }

    wxWindow* edit(Property& property, bool isInCell = false) {
        wxWindow* const editor = property.createEditor({nullptr, panel, isInCell});
        panel->GetSizer()->Add(editor, 0, wxEXPAND | wxALL, 4);
        panel->Layout();
        settle();
        return editor;
    }
    void enter(wxWindow* editor, std::string_view text) {
        editor->SetFocus();
        press('A', wxMOD_CONTROL);
        type(text);
        press(WXK_RETURN);
    }
    /// That of the editor, which may stand in panels.
    static qwx::TextEdit* textBox(wxWindow* editor) {
        while (!dynamic_cast<qwx::TextEdit*>(editor)) editor = editor->GetChildren().front();
        return static_cast<qwx::TextEdit*>(editor);
    }
};

TEST_F(PolicyEditors, TypedValuesGoToThePropertyAsItsPolicySays) {
    quor::RealPropertyPolicy twoDecimals;
    twoDecimals.decimals = 2;
    twoDecimals.minimumDecimals = 1;
    quor::RealPropertyPolicy turned;
    turned.knobSpan = 5;
    turned.decimals = 1;
    quor::UnsignedIntPolicy hexOption(10);
    hexOption.hasHexOption = true;
    const struct {
        RCPtr<Property> property;
        const char* shown;
        const char* typed;
        const char* kept;
        const char* shownThen;
    } cases[] = {
        {propertyOf(gauge.title, quor::StringPropertyPolicy()), "Oil", " oil ", " oil ", " oil "},
        {propertyOf(gauge.unit, quor::LongStringPropertyPolicy()), "km/h", "mph", "mph", "mph"},
        {propertyOf(gauge.warning, twoDecimals), "2.13", "3.999", "4.0", "4.0"},
        {propertyOf(gauge.scale, turned), "1", "7.25", "7.3", "7.3"},
        {propertyOf(gauge.file, quor::FilenamePolicy()), "/a.gif", "/b.gif", "/b.gif", "/b.gif"},
        {propertyOf(gauge.left, quor::BoundedIntPolicy(-10, 10)), "10", "-12", "-10", "-10"},
        {propertyOf(gauge.top, quor::SignedIntPolicy()), "-5", "99999", "32767", "32767"},
        {propertyOf(gauge.pages, quor::UnsignedIntPolicy()), "1", "18446744073709551615", "65535", "65535"},
        {propertyOf(gauge.mask, quor::UnsignedIntPolicy(16)), "1F", "ff", "0x000000FF", "FF"},
        {propertyOf(gauge.count, hexOption), "7", "255", "255", "255"},
        {propertyOf(gauge.id, quor::CanIdPropertyPolicy()), "0x7E0", "7e8", "#7E8", "0x7E8"},
    };
    for (const auto& [property, shown, typed, kept, shownThen] : cases) {
        SCOPED_TRACE(shown);
        wxWindow* const editor = edit(*property);
        EXPECT_EQ(shown, textBox(editor)->text());
        enter(editor, typed);
        EXPECT_EQ(kept, property->getStringValue());
        EXPECT_EQ(shownThen, textBox(editor)->text());
    }
    keepPicture(*panel, "property_editors");
}

TEST_F(PolicyEditors, KnobsMoveByStepsOfTheirTravel) {
    const struct {
        double span, value, stepped;
    } cases[] = {{5, 1, 1.1}, {250, 1, 2}, {0.5, 0.1, 0.11}, {5, 7, 5}};
    for (const auto& [span, value, stepped] : cases) {
        quor::RealPropertyPolicy policy;
        policy.knobSpan = span;
        policy.decimals = 3;
        gauge.scale = value;
        const RCPtr<Property> property = propertyOf(gauge.scale, policy);
        auto* const editor = dynamic_cast<qwx::SpinKnobEdit*>(edit(*property));
        EXPECT_EQ((qwx::BuddyTraits{0, span, 0.1}), editor->buddyTraits());
        click(*editor, {editor->GetSize().x - 6, 6});
        EXPECT_DOUBLE_EQ(stepped, gauge.scale);
        gauge.scale = NAN;
        property->notifyValueChanged();
    }
}

TEST_F(PolicyEditors, ChoicesAreMadeFromLists) {
    const struct {
        RCPtr<Property> property;
        std::vector<String> labels;
        const char* shown;
        const char* chosen;
    } cases[] = {
        {propertyOf(gauge.side, sides), {"Left", "Right"}, "Left", "Right"},
        {propertyOf(gauge.smooth, quor::EnumPolicy<quor::YesNoDefault>()),
         {"Default", "No", "Yes"},
         "Default",
         "No"},
        {propertyOf(gauge.logged, quor::YesNoPolicy()), {"Yes", "No"}, "No", "Yes"},
        {propertyOf(gauge.unit, quor::StringMapPolicy({{"kmh", "km/h"}, {"mph", "MPH"}, {"", "mph"}})),
         {"km/h", "MPH", "mph"},
         "",
         "mph"},
    };
    for (const auto& [property, labels, shown, chosen] : cases) {
        SCOPED_TRACE(chosen);
        auto* const box = dynamic_cast<qwx::ComboBox*>(edit(*property));
        ASSERT_TRUE(box);
        std::vector<String> items;
        for (unsigned i = 0; i < box->GetCount(); ++i) items.emplace_back(box->GetString(i));
        EXPECT_EQ(labels, items);
        EXPECT_EQ(shown, String(box->GetValue()));
        const int index = static_cast<int>(std::ranges::find(labels, chosen) - labels.begin());
        box->setSelection(index);
        EXPECT_EQ(chosen, property->getStringValue());
    }
    EXPECT_EQ("", gauge.unit);
    gauge.side = 7; // which is no choice
    cases[0].property->notifyValueChanged();
    EXPECT_EQ("", String(dynamic_cast<qwx::ComboBox*>(panel->GetChildren().front())->GetValue()));
    EXPECT_EQ(7, gauge.side);
}

TEST_F(PolicyEditors, ColoursAreTypedByNameOrCode) {
    const quor::ColourPropertyPolicy policy;
    const RCPtr<Property> property = propertyOf(gauge.colour, policy);
    wxWindow* const picker = edit(*property);
    auto* const box = dynamic_cast<qwx::TextEdit*>(picker->GetChildren()[1]);
    EXPECT_EQ("#80102030", box->text());
    const struct {
        const char* typed;
        const char* kept;
        const char* shown;
    } cases[] = {{"#FF0000", "#FF0000", "Red"},
                 {"#40FF0000", "#40FF0000", "#40FF0000"},
                 {"Blue", "#0000FF", "Blue"},
                 {"bleu", "#0000FF", "Blue"}};
    for (const auto& [typed, kept, shown] : cases) {
        enter(box, typed);
        EXPECT_EQ(kept, property->getStringValue());
        EXPECT_EQ(shown, box->text());
    }
    const RCPtr<Property> ofOther = propertyOf(other.colour, policy);
    const std::vector<Property*> both{property.get(), ofOther.get()};
    const RCPtr<Property> merged = property->createMultiProperty(both);
    auto* const mergedBox = dynamic_cast<qwx::TextEdit*>(edit(*merged)->GetChildren()[1]);
    EXPECT_EQ("{Multiple}", String(mergedBox->GetHint()));
    keepPicture(*panel, "property_editors_colour");
    enter(mergedBox, "Blue");
    EXPECT_EQ(gauge.colour, other.colour);
}

TEST_F(PolicyEditors, EditASelectionThatDiffersInOneStep) {
    other.title = "Water";
    GaugeHistory history({&gauge, &other});
    const RCPtr<Property> ofGauge = propertyOf(gauge.title, quor::StringPropertyPolicy(), &history);
    const RCPtr<Property> ofOther = propertyOf(other.title, quor::StringPropertyPolicy(), &history);
    const std::vector<Property*> both{ofGauge.get(), ofOther.get()};
    const RCPtr<Property> property = ofGauge->createMultiProperty(both);
    qwx::TextEdit* const box = textBox(edit(*property));
    EXPECT_EQ("", box->text());
    EXPECT_EQ("{Multiple}", String(box->GetHint()));
    keepPicture(*panel, "property_editor_multiple");

    box->SetFocus();
    press(WXK_RETURN);
    EXPECT_EQ(0, history.stepCount()) << "nothing was entered";
    enter(box, "Oil"); // which one of them has already
    EXPECT_EQ("Oil", other.title);
    EXPECT_EQ("Oil", box->text());
    EXPECT_EQ(1, history.stepCount());
    enter(box, "Oil");
    EXPECT_EQ(1, history.stepCount());

    history.undo();
    ofOther->notifyValueChanged();
    EXPECT_TRUE(runUntil([&] { return box->text().empty(); }));
    EXPECT_EQ("Water", other.title);
    EXPECT_EQ("{Multiple}", String(box->GetHint()));
}

TEST_F(PolicyEditors, ShowThatASelectionDiffersInTheirOwnWay) {
    other.left = 5;
    other.visible = true;
    other.side = 0;
    const auto merged = [](const RCPtr<Property>& one, const RCPtr<Property>& another) {
        const std::vector<Property*> both{one.get(), another.get()};
        return one->createMultiProperty(both);
    };
    const quor::BoundedIntPolicy range(-10, 10);
    const auto left = merged(propertyOf(gauge.left, range), propertyOf(other.left, range));
    qwx::TextEdit* const leftBox = textBox(edit(*left));
    EXPECT_EQ("?", String(leftBox->GetHint()));
    const auto side = merged(propertyOf(gauge.side, sides), propertyOf(other.side, sides));
    auto* const sideBox = dynamic_cast<qwx::ComboBox*>(edit(*side));
    EXPECT_EQ("", String(sideBox->GetValue()));
    const quor::BoolPropertyPolicy yesOrNo;
    const auto visible = merged(propertyOf(gauge.visible, yesOrNo), propertyOf(other.visible, yesOrNo));
    auto* const visibleBox = dynamic_cast<qwx::CheckBox*>(edit(*visible));
    EXPECT_EQ(wxCHK_UNDETERMINED, visibleBox->Get3StateValue());
    const quor::ReadOnlyStringPolicy readOnly;
    other.title = "Water";
    const auto title = merged(propertyOf(gauge.title, readOnly), propertyOf(other.title, readOnly));
    EXPECT_EQ("{Multiple}", textBox(edit(*title))->text());
    keepPicture(*panel, "property_editors_multiple");

    enter(leftBox, "10");
    EXPECT_EQ(10, other.left);
    sideBox->setSelection(0);
    EXPECT_EQ(1, other.side);
    click(*visibleBox, {8, visibleBox->GetSize().y / 2});
    EXPECT_EQ(gauge.visible, other.visible);
    EXPECT_NE(wxCHK_UNDETERMINED, visibleBox->Get3StateValue());
}

TEST_F(PolicyEditors, ShowWhatWasKeptWhenAWriteFails) {
    const auto refuse = [](const String&) { throw std::runtime_error("locked"); };
    const auto description = std::make_shared<const PropertyDescription>("title", "Title", "");
    const auto property =
        quor::makeAccessorProperty(quor::functionAccessor([this] { return gauge.title; }, refuse),
                                   description, quor::StringPropertyPolicy());
    String report;
    quor::setPropertyErrorHandler([&](const std::exception& failure) { report = String(failure.what()); });
    qwx::TextEdit* const box = textBox(edit(*property));
    enter(box, "Water");
    quor::setPropertyErrorHandler({});
    EXPECT_EQ("locked", report);
    EXPECT_EQ("Oil", box->text());
}

TEST_F(PolicyEditors, EndWithTheirPropertyOrLeaveItAlone) {
    RCPtr<Property> property = propertyOf(gauge.title, quor::StringPropertyPolicy());
    wxWindow* const closed = edit(*property);
    closed->Destroy();
    EXPECT_FALSE(property->changed.hasSlots());
    qwx::TextEdit* const box = textBox(edit(*property));
    property = nullptr;
    enter(box, "Water");
    EXPECT_EQ("Oil", gauge.title);
}

} // namespace
