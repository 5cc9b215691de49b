/*
 * Drives the editors that properties create for their policies, in a real window with simulated
 * keys and mouse. A test wraps a field of a Gauge in a property, lets it create an editor on the
 * fixture's panel, enters something and compares the field, the property's text and what the
 * editor shows. Merged properties edit two values at once and show when these differ. Code that
 * changes a field directly has to call notifyValueChanged() before the editor can be expected to
 * follow.
 */
#include <algorithm>
#include <cmath>

#include <wx/sizer.h>

#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/file_name_property.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/colour_picker.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/drag_value_controller.h"
#include "widgets/inputs/knob_edit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/bool_policies.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/properties/colour_property_policy.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/properties/property_errors.h"
#include "widgets/properties/real_property_policy.h"
#include "widgets/properties/string_policies.h"
#include "widgets/windows/panel.h"

using quor::Property;
using quor::PropertyDescription;
using quor::RCPtr;
using quor::String;

namespace {

// The start values are part of the tests: 2.126 has a decimal more than its editor shows, and the
// unit "km/h" is a label but not a key in the string map used below.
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

/// Records the gauges' titles before each step.
class GaugeHistory : public quor::UndoTarget {
  public:
    // Keeps plain pointers, so the gauges must outlive the history. With an empty list the steps
    // are still counted, but they hold no titles.
    explicit GaugeHistory(std::vector<Gauge*> gauges) : gauges(std::move(gauges)) {}

    std::unique_ptr<quor::UndoStep> openUndoStep() override { return std::make_unique<Step>(*this); }
    int stepCount() const { return static_cast<int>(steps.size()); }
    // Writes the titles straight into the gauges and tells no property, so the caller has to
    // notify one. At least one step must have been recorded.
    void undo() {
        for (size_t i = 0; i < gauges.size(); ++i) gauges[i]->title = steps.back()[i];
        steps.pop_back();
    }

  private:
    struct Step : quor::UndoStep {
        // Only the outermost of nested steps takes a snapshot. When a merged property opens a step
        // and its two parts open theirs inside it, openSteps goes from 0 to 3 but steps grows by
        // one.
        explicit Step(GaugeHistory& history) : history(history) {
            if (history.openSteps++ > 0) return;
            history.steps.emplace_back();
            for (const Gauge* const gauge : history.gauges) history.steps.back().push_back(gauge->title);
        }
        // Once the count is back at 0, the next step records the titles again.
        ~Step() override { --history.openSteps; }
        void setName(const String&) override {}
        GaugeHistory& history;
    };

    std::vector<Gauge*> gauges;
    std::vector<std::vector<String>> steps;
    int openSteps = 0;
};

// The accessor refers to the value itself, so the value must live as long as the property is used.
template <class T, class Policy>
RCPtr<Property> propertyOf(T& value, const Policy& policy, quor::UndoTarget* history = nullptr) {
    // Created once for each pair of value and policy types and then shared by their properties.
    static const auto description = std::make_shared<const PropertyDescription>("title", "Title", "");
    return quor::makeAccessorProperty(quor::variableAccessor(value), description, policy, history);
}

/// Returns one property that edits two objects with these values.
template <class T, class Policy>
RCPtr<Property> propertyOfBoth(T& one, T& another, const Policy& policy,
                               quor::UndoTarget* history = nullptr) {
    // Both parts get the same history, so that one edit of the pair can count as one step. These
    // handles end with the function, which relies on the merged property to hold its parts.
    const RCPtr<Property> first = propertyOf(one, policy, history);
    const RCPtr<Property> second = propertyOf(another, policy, history);
    return first->createMultiProperty(std::vector<Property*>{first.get(), second.get()});
}

// Positions and values differ on purpose: "Left" is row 0 with value 1, "Right" is row 1 with
// value 0. Mistaking one for the other would show.
const quor::ChoicePolicy<unsigned char> sides({{"Left", 1}, {"Right", 0}});

// Gives each test a fresh panel in the frame and two gauges with the start values. The panel is a
// child of the frame, which deletes it, so no test does.
class PolicyEditors : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    Gauge gauge;
    Gauge other;

    void SetUp() override {
        settle();
        panel->SetSizer(new wxBoxSizer(wxVERTICAL));
    }

    // The layout is done and pending events are handled before the editor is returned, because
    // clicks are aimed by its final size. The editor belongs to the panel and stays there until
    // the test destroys it.
    wxWindow* edit(Property& property, bool isInCell = false) {
        wxWindow* const editor = property.createEditor({nullptr, panel, isInCell});
        panel->GetSizer()->Add(editor, 0, wxEXPAND | wxALL, 4);
        panel->Layout();
        settle();
        return editor;
    }
    // The focus has to settle first, as the keys go to the window that has it. Return then commits
    // the text.
    void enter(wxWindow* editor, std::string_view text) {
        editor->SetFocus();
        settle();
        typeOver(text);
        press(WXK_RETURN);
    }
    /// Returns the text box of an editor, which may be inside panels.
    static qwx::TextEdit* textBox(wxWindow* editor) {
        while (!dynamic_cast<qwx::TextEdit*>(editor)) editor = editor->GetChildren().front();
        // The loop ends only when the dynamic_cast succeeds, so this cast can't miss. It goes down
        // through first children alone, so an editor whose text box stands elsewhere needs another
        // way.
        return static_cast<qwx::TextEdit*>(editor);
    }
};

TEST_F(PolicyEditors, TypedValuesGoToThePropertyAsItsPolicySays) {
    // At most two decimals and at least one: 2.126 is shown as "2.13", while 3.999 is rounded to
    // 4.00 and written "4.0".
    quor::RealPropertyPolicy twoDecimals;
    twoDecimals.decimals = 2;
    twoDecimals.minimumDecimals = 1;
    // The span of 5 limits the knob but not typing: 7.25 is kept, rounded to the one decimal as
    // "7.3".
    quor::RealPropertyPolicy turned;
    turned.knobSpan = 5;
    turned.decimals = 1;
    quor::UnsignedIntPolicy hexOption(10);
    hexOption.hasHexOption = true;
    // The text the property keeps and the one the box shows may differ: "ff" becomes "0x000000FF"
    // but is shown as "FF". Numbers out of range end at the nearest limit: -12 becomes -10 in the
    // range from -10 to 10, 99999 becomes 32767 in a short, and the largest 64-bit number becomes
    // 65535 in an unsigned short.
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
    // One click moves by a step that suits the span: 0.1 for 5, 1 for 250 and 0.01 for 0.5. In the
    // last row 7 lies beyond the span, and the click upwards brings it down to the end at 5.
    const struct {
        double span, value, stepped;
    } cases[] = {{5, 1, 1.1}, {250, 1, 2}, {0.5, 0.1, 0.11}, {5, 7, 5}};
    for (const auto& [span, value, stepped] : cases) {
        quor::RealPropertyPolicy policy;
        policy.knobSpan = span;
        // Enough decimals to keep the smallest step; with one decimal 0.11 would be rounded to
        // 0.1.
        policy.decimals = 3;
        gauge.scale = value;
        const RCPtr<Property> property = propertyOf(gauge.scale, policy);
        auto* const editor = dynamic_cast<qwx::SpinKnobEdit*>(edit(*property));
        EXPECT_EQ((qwx::BuddyTraits{0, span, 0.1}), editor->buddyTraits());
        // Six pixels from the right and upper edges lies the arrow that steps up.
        click(*editor, {editor->GetSize().x - 6, 6});
        EXPECT_DOUBLE_EQ(stepped, gauge.scale);
        // The editor only has to take a value that is not a number without failing, so nothing is
        // compared. The next round sets the scale again.
        gauge.scale = NAN;
        property->notifyValueChanged();
    }
}

TEST_F(PolicyEditors, ChoicesAreMadeFromLists) {
    // In the string map the first text of a pair is stored and the second is shown. The unit
    // starts as "km/h", which is no key, so the box is empty at first. The label "mph" belongs to
    // the empty key, and "MPH" to the key "mph".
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
        // The position in the expected labels serves as the row, which holds because both lists
        // were just compared. The search heeds case, so "mph" is row 2 and not row 1.
        const int index = static_cast<int>(std::ranges::find(labels, chosen) - labels.begin());
        box->setSelection(index);
        EXPECT_EQ(chosen, property->getStringValue());
    }
    // The property gave the label "mph", but the key behind it is what was stored.
    EXPECT_EQ("", gauge.unit);
    gauge.side = 7; // isn't among the choices
    cases[0].property->notifyValueChanged();
    // The editors were added in the order of the cases and none was destroyed, so the first child
    // is the box for the side.
    EXPECT_EQ("", String(dynamic_cast<qwx::ComboBox*>(panel->GetChildren().front())->GetValue()));
    // Showing an unknown value as empty must not replace it.
    EXPECT_EQ(7, gauge.side);
}

TEST_F(PolicyEditors, ColoursAreTypedByNameOrCode) {
    // The function supplies the colour that is written when the user chooses to unset it, here
    // #010203.
    const quor::ColourPropertyPolicy policy([] { return quor::ColourRgba(1, 2, 3); });

    const RCPtr<Property> property = propertyOf(gauge.colour, policy);
    wxWindow* const picker = edit(*property);
    auto* const box = dynamic_cast<qwx::TextEdit*>(picker->GetChildren()[1]);
    // The code puts alpha first: red 0x10, green 0x20, blue 0x30 and alpha 0x80 give "#80102030".
    // Opaque colours are written without alpha, as the cases below show.
    EXPECT_EQ("#80102030", box->text());
    // A colour with a known name is shown by it but kept as a code. Red with alpha 0x40 has no
    // name and stays a code. After "bleu" the value is still blue and the box says "Blue" again.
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
        EXPECT_TRUE(runUntil([&, expected = shown] { return box->text() == expected; })) << typed;
        EXPECT_EQ(kept, property->getStringValue());
    }
    dynamic_cast<qwx::ColourPicker&>(*picker).unsetChosen.emit();
    EXPECT_EQ("#010203", property->getStringValue());

    const RCPtr<Property> ofOther = propertyOf(other.colour, policy);
    // Gives the first property a colour other than the unset one, so that a write to the wrong
    // property can be told.
    property->setStringValue("#0000FF");
    // Handing over the existing picker gets the same window back, now bound to the other property.
    // The first one must no longer receive its signals.
    ASSERT_EQ(picker, ofOther->createEditor({nullptr, panel, false, picker}));
    dynamic_cast<qwx::ColourPicker&>(*picker).unsetChosen.emit();
    EXPECT_EQ("#0000FF", property->getStringValue()) << "the picker edits the other one";
    EXPECT_EQ("#010203", ofOther->getStringValue());

    const std::vector<Property*> both{property.get(), ofOther.get()};
    // The two differ here, #0000FF against #010203, so the merged box is empty but for its hint.
    const RCPtr<Property> merged = property->createMultiProperty(both);
    auto* const mergedBox = dynamic_cast<qwx::TextEdit*>(edit(*merged)->GetChildren()[1]);
    EXPECT_EQ("{Multiple}", String(mergedBox->GetHint()));
    keepPicture(*panel, "property_editors_colour");
    enter(mergedBox, "Blue");
    EXPECT_TRUE(runUntil([&] { return gauge.colour == other.colour; }));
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

    // Return in the untouched empty box must not write an empty title to both gauges.
    box->SetFocus();
    press(WXK_RETURN);
    EXPECT_EQ(0, history.stepCount()) << "nothing was entered";
    // The first gauge has "Oil" already, so comparing with that one alone would wrongly find
    // nothing to write.
    enter(box, "Oil"); // one of the objects has this title already
    EXPECT_EQ("Oil", other.title);
    EXPECT_EQ("Oil", box->text());
    EXPECT_EQ(1, history.stepCount());
    // Now both have this title, so entering it again opens no step.
    enter(box, "Oil");
    EXPECT_EQ(1, history.stepCount());

    history.undo();
    // The undo changed the fields without a signal. Notifying one part is enough for the merged
    // property and its box to see that the titles differ again.
    ofOther->notifyValueChanged();
    EXPECT_TRUE(runUntil([&] { return box->text().empty(); }));
    EXPECT_EQ("Water", other.title);
    EXPECT_EQ("{Multiple}", String(box->GetHint()));
}

TEST_F(PolicyEditors, ShowThatASelectionDiffersInTheirOwnWay) {
    other.left = 5;
    other.visible = true;
    other.side = 0;
    // The arguments are often temporary handles that end with the statement, so the merged
    // property has to hold its parts.
    const auto merged = [](const RCPtr<Property>& one, const RCPtr<Property>& another) {
        const std::vector<Property*> both{one.get(), another.get()};
        return one->createMultiProperty(both);
    };
    const quor::BoundedIntPolicy range(-10, 10);
    const auto left = merged(propertyOf(gauge.left, range), propertyOf(other.left, range));
    qwx::TextEdit* const leftBox = textBox(edit(*left));
    // A number box has the short hint "?" where text boxes say "{Multiple}".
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
    qwx::TextEdit* const titleBox = textBox(edit(*title));
    // A box that can't be edited has the word as its text and not as a hint.
    EXPECT_EQ("{Multiple}", titleBox->text());
    EXPECT_EQ("{Multiple}", String(titleBox->GetToolTipText())) << "the box may cut it off";
    keepPicture(*panel, "property_editors_multiple");

    // The first gauge has 10 already, so the write shows in the other one, which had 5.
    enter(leftBox, "10");
    EXPECT_EQ(10, other.left);
    sideBox->setSelection(0);
    EXPECT_EQ(1, other.side);
    click(*visibleBox, {8, visibleBox->GetSize().y / 2});
    // Which of the two states the click chooses is left open; they only have to agree.
    EXPECT_EQ(gauge.visible, other.visible);
    EXPECT_NE(wxCHK_UNDETERMINED, visibleBox->Get3StateValue());
}

TEST_F(PolicyEditors, ShowWhatWasKeptWhenAWriteFails) {
    // Reading works and writing throws, so the editor has to find its way back to the old value.
    const auto refuse = [](const String&) { throw std::runtime_error("locked"); };
    const auto description = std::make_shared<const PropertyDescription>("title", "Title", "");
    const auto property =
        quor::makeAccessorProperty(quor::functionAccessor([this] { return gauge.title; }, refuse),
                                   description, quor::StringPropertyPolicy());
    String report;
    quor::setPropertyErrorHandler([&](const std::exception& failure) { report = String(failure.what()); });
    qwx::TextEdit* const box = textBox(edit(*property));
    enter(box, "Water");
    // The handler refers to the local report, so it is removed before that goes out of scope.
    quor::setPropertyErrorHandler({});
    EXPECT_EQ("locked", report);
    // The box reads the property again after the failure and drops the typed "Water".
    EXPECT_EQ("Oil", box->text());
}

TEST_F(PolicyEditors, EndWithTheirPropertyOrLeaveItAlone) {
    RCPtr<Property> property = propertyOf(gauge.title, quor::StringPropertyPolicy());
    wxWindow* const closed = edit(*property);
    closed->Destroy();
    // A slot left behind would call into the deleted editor at the next change.
    EXPECT_FALSE(property->changed.hasSlots());
    qwx::TextEdit* const box = textBox(edit(*property));
    // Releases the last handle while the editor is still open. Typing then must neither crash nor
    // reach the gauge.
    property = nullptr;
    enter(box, "Water");
    EXPECT_EQ("Oil", gauge.title);
}

TEST_F(PolicyEditors, StepNoNumbersThatDifferAsAllWouldBeTheSame) {
    // Has no gauges, as only the number of steps matters here.
    GaugeHistory history({});
    // Owns the pairs of values, because the properties only refer to them and the table outlives
    // the calls that create them. The void pointer lets pairs of different types share one list.
    std::vector<std::shared_ptr<void>> objects;
    const auto both = [&]<class T>(T first, T second, const auto& policy) {
        const auto values = std::make_shared<std::pair<T, T>>(first, second);
        objects.push_back(values);
        return propertyOfBoth(values->first, values->second, policy, &history);
    };
    using Input = std::function<void(wxWindow*)>;
    const auto key = [this](int code) -> Input {
        return [this, code](wxWindow* editor) {
            editor->SetFocus();
            press(code);
        };
    };
    const Input upperArrow = [this](wxWindow* editor) { click(*editor, {editor->GetSize().x - 6, 6}); };
    const Input typed = [this](wxWindow* editor) { enter(editor, "300"); };
    // Holds the mouse on a label tied to the editor, waits until the label has captured it and
    // then moves up by 10 pixels. The label is destroyed afterwards, so that the next drag finds
    // its own one at that place.
    const Input dragged = [this](wxWindow* editor) {
        auto* const label = new qwx::Label(panel, "Title");
        label->SetSize(20, 400, 100, 40);
        qwx::DragValueController::create(label, editor);
        settle();
        holdMouse(*label, {20, 20}, {20, 20});
        EXPECT_TRUE(runUntil([&] { return label->HasCapture(); }));
        moveMouse(*label, {20, 10});
        releaseMouse();
        label->Destroy();
    };
    // The range covers all of short, so a value that stays put can't be explained by a limit.
    const auto range = quor::BoundedIntPolicy::fullRange<short>();
    quor::UnsignedIntPolicy hexOption;
    hexOption.hasHexOption = true;
    quor::RealPropertyPolicy turned;
    turned.knobSpan = 250;
    turned.decimals = 1;
    // The values 1 and 3 are "b" and "d". The list starts from the first object's choice, so one
    // step down gives "c" to both.
    const quor::ChoicePolicy<unsigned char> letters({{"a", 0}, {"b", 1}, {"c", 2}, {"d", 3}});
    const quor::CanId id = quor::CanId::extended(0x100), otherId = quor::CanId::extended(0x200);
    // Stepping from 100 would give both objects one number and lose the 120, so arrows, keys and
    // drags have to leave such pairs alone. Choosing from a list or typing names a definite new
    // value and goes to both.
    const struct {
        RCPtr<Property> property;
        Input input;
        String result; ///< empty if the values still differ
    } cases[] = {
        {both(short(100), short(120), range), key(WXK_UP), {}},
        {both(short(100), short(120), range), upperArrow, {}},
        {both(short(100), short(120), range), dragged, {}},
        {both(short(100), short(120), quor::SignedIntPolicy()), dragged, {}},
        {both(0x100u, 0x120u, quor::UnsignedIntPolicy(16)), dragged, {}},
        {both(100u, 120u, hexOption), dragged, {}},
        {both(100.0, 120.0, quor::RealPropertyPolicy()), dragged, {}},
        {both(100.0, 120.0, turned), upperArrow, {}},
        {both(100.0, 120.0, turned), dragged, {}},
        {both(uint8_t(1), uint8_t(3), letters), key(WXK_DOWN), "c"},
        {both(id, otherId, quor::CanIdPropertyPolicy()), typed, "#300"},
    };
    for (const auto& entry : cases) {
        // The difference of the addresses is the row in the table.
        SCOPED_TRACE(&entry - cases);
        const int steps = history.stepCount();
        wxWindow* const editor = edit(*entry.property);
        // Showing values that differ must not write, so no step may be opened.
        entry.property->notifyValueChanged();
        EXPECT_EQ(steps, history.stepCount());
        entry.input(editor);
        settle();
        if (entry.result.empty()) {
            EXPECT_FALSE(entry.property->hasCommonValue());
            EXPECT_EQ(steps, history.stepCount());
        } else {
            EXPECT_TRUE(runUntil([&] { return entry.property->hasCommonValue(); }));
            EXPECT_EQ(entry.result, entry.property->getStringValue());
        }
        editor->Destroy();
    }
}

// The first object is "Left" already and the second is "Right". Confirming "Left" changes nothing
// for the first, yet it has to reach the second.
TEST_F(PolicyEditors, GiveAllObjectsTheChoiceOfTheFirstOne) {
    unsigned char first = 1, second = 0;
    const RCPtr<Property> both = propertyOfBoth(first, second, sides);
    edit(*both)->SetFocus();
    settle();
    type("l");
    EXPECT_EQ(second, 0) << "a letter only marks a row of the list";
    press(WXK_RETURN);
    EXPECT_TRUE(runUntil([&] { return second == 1; }));
    EXPECT_EQ(first, 1);
}

TEST_F(PolicyEditors, WriteNothingOfWhatTheyAreShown) {
    const RCPtr<Property> left = propertyOf(gauge.left, quor::BoundedIntPolicy(-10, 10));
    qwx::TextEdit* const leftBox = textBox(edit(*left));
    // Lies outside the policy's range of -10 to 10. The editor shows it as it is; the limit is
    // applied to what is entered.
    gauge.left = 50;
    left->notifyValueChanged();
    EXPECT_EQ(50, gauge.left);
    EXPECT_EQ("50", leftBox->text());

    other.id = quor::CanId(1);
    const RCPtr<Property> id = propertyOfBoth(gauge.id, other.id, quor::CanIdPropertyPolicy());
    qwx::TextEdit* const idBox = textBox(edit(*id));
    other.colour = {};
    const RCPtr<Property> colour = propertyOfBoth(gauge.colour, other.colour, quor::ColourPropertyPolicy());
    edit(*colour);
    // The picker can't show two colours at once, and being told to show them must not level them.
    colour->notifyValueChanged();
    EXPECT_NE(gauge.colour, other.colour);
    EXPECT_TRUE(idBox->showsMultiple());
    // With equal ids the box leaves its state for several values and shows the common one.
    other.id = gauge.id;
    id->notifyValueChanged();
    EXPECT_EQ("0x7E0", idBox->text());
}

// Both rows say "Oil", so a search by label would end at the first. Down from row 0 has to give
// row 1 and the value 2.
TEST_F(PolicyEditors, TellChoicesWithEqualLabelsApart) {
    const RCPtr<Property> property =
        propertyOf(gauge.side, quor::ChoicePolicy<unsigned char>({{"Oil", 1}, {"Oil", 2}}));
    auto* const box = dynamic_cast<qwx::ComboBox*>(edit(*property));
    box->SetFocus();
    press(WXK_DOWN);
    EXPECT_EQ(2, gauge.side);
    EXPECT_EQ(1, box->GetSelection());
}

TEST_F(PolicyEditors, SelectTheirTextOnlyWithTheFocus) {
    // Reads the primary selection of X11, which a text box takes over when its text is selected.
    // The time limit keeps a selection owner that doesn't answer from blocking the test.
    const auto marked = [] {
        FILE* const reader = popen("timeout 2 xclip -o -selection primary 2>/dev/null", "r");
        char text[32] = {};
        std::ignore = fgets(text, sizeof text, reader);
        pclose(reader);
        return std::string(text);
    };
    (new qwx::Button(panel, "Elsewhere"))->SetFocus();
    // The focus is on a button and the selection holds a known text, so an editor that selects its
    // text too early would replace it.
    ASSERT_EQ(0, std::system("printf marked | xclip -selection primary >/dev/null 2>&1"));
    ASSERT_TRUE(runUntil([&] { return marked() == "marked"; }));
    // The array keeps the properties alive, as the editors don't.
    const RCPtr<Property> properties[] = {propertyOf(gauge.title, quor::StringPropertyPolicy()),
                                          propertyOf(gauge.left, quor::BoundedIntPolicy(0, 10)),
                                          propertyOf(gauge.colour, quor::ColourPropertyPolicy())};
    std::vector<qwx::TextEdit*> boxes;
    for (const auto& property : properties) {
        wxWindow* const editor = edit(*property);
        // In the colour picker the text box is the second child, which textBox() would miss.
        boxes.push_back(boxes.empty() ? textBox(editor) : findIn<qwx::TextEdit>(*editor));
    }
    EXPECT_EQ("marked", marked());
    for (qwx::TextEdit* const box : boxes) {
        box->SetFocus();
        EXPECT_EQ(box->text(), String(box->GetStringSelection()));
    }
}

// Typing without Return leaves the text pending. Deleting the editor must drop it, so the value
// stays -5.
TEST_F(PolicyEditors, MayBeDeletedWithATextThatIsNotCommitted) {
    const RCPtr<Property> property = propertyOf(gauge.top, quor::SignedIntPolicy());
    wxWindow* const editor = edit(*property);
    editor->SetFocus();
    type("7");
    delete editor;
    EXPECT_EQ(-5, gauge.top);
}

} // namespace
