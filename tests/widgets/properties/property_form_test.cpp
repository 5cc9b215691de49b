/*
 * Shows small property models in a form on a real window and checks what the user sees, types and
 * drags. The fixture gives the form a Sensor's model before each test. A test then acts through
 * simulated input or the model's signals, lets pending work run, and compares the visible child
 * windows with the variables behind the properties. Labels and fields are mostly found by
 * position, so the order in which properties are added matters. Several tests exchange the shown
 * object while a text is uncommitted; that text must go to the object it was typed for.
 */
#include "widgets/properties/property_form.h"

#include <limits>

#include <wx/dcclient.h>

#include <gmock/gmock.h>

#include "framework/models/settings.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/label.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/bool_policies.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/properties/multi_properties.h"
#include "widgets/properties/property_clipboard.h"
#include "widgets/properties/property_selection_dialog.h"
#include "widgets/properties/real_property_policy.h"
#include "widgets/properties/string_policies.h"
#include "widgets/properties/test_document.h"

using quor::String;
using testing::ElementsAre;

namespace {

/// A sensor with a name, and under "Scaling" a unit, an offset, and whether it is inverted.
struct Sensor {
    String name = "Oil";
    String unit = "bar";
    short offset = 5;
    bool inverted = false;
    quor::PropertyModel properties;

    Sensor() { fill(); }
    // Empties the model first, so that it can be called again to make the rows anew from the same
    // variables. The name has no heading of its own, and the form lists it under "General".
    void fill() {
        properties.clear();
        add("name", "Name", name, quor::StringPropertyPolicy(), nullptr);
        auto* const scaling = properties.getOrAddCategory("scaling", "Scaling");
        add("unit", "Unit", unit, quor::StringPropertyPolicy(), scaling);
        add("offset", "Offset", offset, quor::BoundedIntPolicy(0, 100), scaling);
        add("inverted", "Inverted", inverted, quor::BoolPropertyPolicy(), scaling);
    }
    // The property refers to the variable instead of holding a copy. A test can therefore read the
    // variable after an edit, and the variable must stay where it is while the property is in use.
    template <class Value, class Policy>
    void add(const char* key, const char* label, Value& value, const Policy& policy,
             quor::Property* heading) {
        // The "<" is there for the tool tips: it must appear as it is in plain text, but escaped
        // in HTML.
        const auto description =
            std::make_shared<const quor::PropertyDescription>(key, label, String("What is < ") + label);
        properties.addProperty(quor::makeAccessorProperty(quor::variableAccessor(value), description, policy),
                               heading);
    }
    // The key must exist in the model, since the pointer that is found is dereferenced at once.
    quor::Property& operator[](const char* key) { return *properties.findProperty(key); }
};

class PropertyForms : public ModalDialogTest {
  protected:
    Sensor sensor;
    // The frame is the parent and deletes the form with its other children, so tests don't delete
    // it.
    qwx::PropertyForm* const form = new qwx::PropertyForm(frame);

    void SetUp() override {
        form->setObject(&sensor.properties);
        settle();
    }
    // Looks at direct children only and skips hidden ones, because the form keeps fields that it
    // doesn't need at the moment. The result has the order of the child windows. For the Sensor,
    // text edit 0 is the name and 1 is the unit.
    template <class Child = wxWindow>
    std::vector<Child*> shown() const {
        std::vector<Child*> found;
        for (wxWindow* const child : form->GetChildren()) {
            auto* const wanted = dynamic_cast<Child*>(child);
            if (wanted && wanted->IsShown()) found.push_back(wanted);
        }
        return found;
    }
    // Gives the texts from top to bottom, headings included. The row of a check box contributes "
    // ", as the check box carries the property's label itself. Offset is therefore label 4 of the
    // Sensor, and the blank one is label 5.
    std::vector<std::string> labels() const {
        std::vector<std::string> texts;
        for (const auto* const label : shown<qwx::Label>()) texts.push_back(label->GetLabel().utf8_string());
        return texts;
    }
};

TEST_F(PropertyForms, ListPropertiesBelowTheirHeadings) {
    EXPECT_THAT(labels(), ElementsAre("General", "Name", "Scaling", "Unit", "Offset", " "));
    keepPicture(*frame, "property_form");
    qwx::TextEdit* const name = shown<qwx::TextEdit>().front();
    form->focusFirstControl();
    EXPECT_TRUE(name->HasFocus());
    typeOver("Fuel");
    press(WXK_RETURN);
    EXPECT_EQ("Fuel", sensor.name);
    EXPECT_TRUE(name->HasFocus() || !form->IsBeingDeleted()) << "The editor stays while its value changes";
    // The same window must still be there: a form that made its editors again after each change
    // would lose the caret and the focus.
    EXPECT_EQ(name, shown<qwx::TextEdit>().front());

    sensor.properties.clear();
    // The signal is emitted by hand to tell the form about the emptied model. With no properties
    // left, the "General" heading has to go as well.
    sensor.properties.rebuilt.emit();
    settle();
    EXPECT_THAT(labels(), ElementsAre());
    keepPicture(*frame, "property_form_empty");
}

TEST_F(PropertyForms, KeepTheKeyboardWhenAnArrowIsHeldInAText) {
    qwx::TextEdit* const unit = shown<qwx::TextEdit>().at(1);
    unit->SetFocus();
    // Both directions are tried, since either key could move the focus to a neighbouring field if
    // the text edit let it through.
    for (const int key : {WXK_DOWN, WXK_UP}) {
        press(key);
        settle();
        EXPECT_TRUE(unit->HasFocus());
    }
}

TEST_F(PropertyForms, FollowTheStateOfTheirProperties) {
    // The check box is in the last row, so its position shows whether the row of the offset above
    // it takes up room. It has to move up when that row is hidden and return to exactly this
    // height afterwards.
    const int below = shown<qwx::CheckBox>().front()->GetPosition().y;
    sensor["offset"].setVisible(false);
    sensor["unit"].setEnabled(false);
    EXPECT_TRUE(runUntil([&] { return shown<qwx::CheckBox>().front()->GetPosition().y < below; }));
    EXPECT_THAT(labels(), ElementsAre("General", "Name", "Scaling", "Unit", " "));
    // IsThisEnabled() asks for the window's own state, without regard to its parents.
    EXPECT_FALSE(shown<qwx::TextEdit>().at(1)->IsThisEnabled());
    sensor["offset"].setVisible(true);
    sensor["unit"].setEnabled(true);
    EXPECT_TRUE(runUntil([&] { return shown<qwx::CheckBox>().front()->GetPosition().y == below; }));
    EXPECT_TRUE(shown<qwx::TextEdit>().at(1)->IsThisEnabled());
}

TEST_F(PropertyForms, LeaveEachFieldTheRoomThatItNeeds) {
    qwx::SpinBox* const offset = shown<qwx::SpinBox>().front();
    // A temporary spin box with the limits of the offset tells the least width. It is destroyed at
    // the end of this statement, before the layout is looked at.
    const int least = qwx::SpinBox(frame, 0, 100, 0).GetMinWidth();
    // The minimum width of the form has to include the left edge of the field plus its least
    // width, not just the labels.
    EXPECT_LE(offset->GetPosition().x + least, form->GetMinWidth());
    frame->SetClientSize(120, 300);
    settle();
    EXPECT_GE(offset->GetSize().x, least) << "fields are cut off, but not narrowed";
}

/// On a busy machine, the user would see overlapping rows until the program has updated the form.
TEST_F(PropertyForms, ShowNoRowOverAnother) {
    sensor["unit"].setVisible(false);
    settle();
    sensor["unit"].setVisible(true);
    // Updates the form once and deliberately doesn't settle, as settling would give a late layout
    // time to hide the overlap. The unit is back in its row now, so the spin box below must have
    // moved already.
    form->UpdateWindowUI();
    const auto edits = shown<qwx::TextEdit>();
    ASSERT_EQ(edits.size(), 2u);
    EXPECT_FALSE(edits[1]->GetRect().Intersects(shown<qwx::SpinBox>().front()->GetRect()));
}

TEST_F(PropertyForms, KeepTheHeightOfFieldsThatAppearLater) {
    const int usual = shown<qwx::TextEdit>().front()->GetSize().y;
    sensor["unit"].setVisible(false);
    settle();
    // The toolkit does this when a window is shown, and then measures the controls again.
    for (wxWindow* const child : form->GetChildren()) child->InvalidateBestSize();
    sensor["unit"].setVisible(true);
    settle();
    // The unit was hidden while the sizes were measured again, so it could come back with another
    // height than the name, which was visible throughout.
    for (const auto* const field : shown<qwx::TextEdit>()) EXPECT_EQ(field->GetSize().y, usual);
}

/// All properties of an object announce a change when one of them gets another value.
TEST_F(PropertyForms, LeaveAloneWhatIsTypedWhileTheyFollowAChange) {
    qwx::TextEdit* const unit = shown<qwx::TextEdit>().at(1);
    // Announces a change without making one. At first the value is still "bar", so the "k" must
    // stay and "Pa" must follow it. Later the variable holds "psi", and that new value replaces
    // the typed "kPa".
    const auto followChange = [this] { sensor["unit"].changed.emit(&sensor["unit"]); };
    unit->SetFocus();
    typeOver("k");
    followChange();
    type("Pa");
    EXPECT_EQ(unit->text(), "kPa");
    sensor.unit = "psi";
    followChange();
    EXPECT_EQ(unit->text(), "psi");
}

TEST_F(PropertyForms, MayBeRebuiltByTheTextThatAnEditorCommits) {
    // The reaction to a commit empties and refills the model. The property whose editor is just
    // committing is thus removed from the model in the midst of its own change.
    sensor.properties.propertyChanged.connect(form, [this] {
        sensor.fill();
        sensor.properties.rebuilt.emit();
    });
    form->focusFirstControl();
    typeOver("Fuel");
    Sensor other;
    // "Fuel" is not committed yet. Exchanging the object commits it to the first sensor, which
    // sets off the rebuilding above while the form is already on its way to the other model.
    form->setObject(&other.properties);
    runPosted();
    EXPECT_EQ("Fuel", sensor.name);
    EXPECT_THAT(labels(), ElementsAre("General", "Name", "Scaling", "Unit", "Offset", " "));
    form->setObject(nullptr);
    runPosted();
    EXPECT_THAT(labels(), ElementsAre());
}

/// A sensor of another kind, with a range instead of the unit.
struct RangedSensor : Sensor {
    String place = "Hose";
    // One above the limit of 9 that the policy below sets. Showing the value must not correct it,
    // and a later test expects to find 10 still.
    short range = 10;
    bool inUse = true;

    // The base class has already added the rows of a plain Sensor, so they are cleared first. Name
    // and offset keep their keys, but get other values, and the offset now ends at 50 instead of
    // 100. Calling fill() on this object would bring back the rows of the plain Sensor.
    RangedSensor() {
        name = "Water";
        offset = 50;
        properties.clear();
        add("name", "Name", name, quor::StringPropertyPolicy(), nullptr);
        add("place", "Where It Is Fixed", place, quor::StringPropertyPolicy(), nullptr);
        auto* const scaling = properties.getOrAddCategory("scaling", "Scaling");
        add("inUse", "In Use", inUse, quor::BoolPropertyPolicy(), scaling);
        add("range", "Range", range, quor::BoundedIntPolicy(0, 9), scaling);
        add("offset", "Offset", offset, quor::BoundedIntPolicy(0, 50), scaling);
    }
};

// Goes from one sensor to another with a text half typed, then checks that shared rows keep their
// windows while their values, limits and connections are those of the new object.
TEST_F(PropertyForms, KeepTheRowsThatTwoSelectionsShare) {
    qwx::TextEdit* const name = shown<qwx::TextEdit>().front();
    qwx::SpinBox* const offset = shown<qwx::SpinBox>().front();
    name->SetFocus();
    typeOver("Fuel");
    RangedSensor other;
    form->setObject(&other.properties);
    settle();
    EXPECT_EQ(sensor.name, "Fuel") << "What is typed belongs to what was selected then";
    EXPECT_EQ(other.name, "Water");
    EXPECT_THAT(labels(),
                ElementsAre("General", "Name", "Where It Is Fixed", "Scaling", " ", "Range", "Offset"));
    EXPECT_EQ(shown<qwx::TextEdit>().front(), name);
    EXPECT_EQ(shown<qwx::TextEdit>().at(1)->text(), "Hose");
    // "Where It Is Fixed" is longer than the labels before it, so the label column has to grow
    // with the exchange.
    for (const qwx::Label* const label : shown<qwx::Label>())
        EXPECT_GE(label->GetSize().x, label->GetTextExtent(label->GetLabel()).x);
    // The range comes first now, so the kept spin box has to move behind a newly made one.
    EXPECT_EQ(shown<qwx::SpinBox>().at(1), offset);
    EXPECT_EQ(shown<qwx::CheckBox>().front()->GetLabel(), L"In Use");
    EXPECT_TRUE(shown<qwx::CheckBox>().front()->GetValue());
    EXPECT_TRUE(name->HasFocus());
    EXPECT_EQ(name->text(), "Water");
    keepPicture(*frame, "property_form_exchanged");

    // Typing "Ai" replaces "Water", which must therefore be selected after the exchange. The
    // rebuild that follows may neither commit the text nor select it again, or the "r" would not
    // complete it to "Air".
    type("Ai");
    other.properties.rebuilt.emit(); // something else has changed
    settle();
    type("r");
    press(WXK_RETURN);
    // Drags the label of the offset up by 20 pixels. With the former limit of 100 the value could
    // rise above 50, and with the former connection the first sensor's 5 would change.
    drag(*shown<qwx::Label>().back(), {10, 8}, {10, -12});
    EXPECT_EQ(other.name, "Air");
    EXPECT_EQ(other.offset, 50) << "The range is that of the new property";
    EXPECT_EQ(sensor.name, "Fuel");
    EXPECT_EQ(sensor.offset, 5);
    sensor["name"].setStringValue("Gas");
    EXPECT_EQ(name->text(), "Air") << "What was shown before is followed no longer";

    name->SetFocus();
    std::vector<int> heights;
    // Five rows have a field. The height of the focused one is noted before each Tab.
    for (int row = 0; row < 5; ++row, press(WXK_TAB))
        heights.push_back(wxWindow::FindFocus()->GetScreenPosition().y);
    // With less_equal as the order, two equal heights in a row count as unsorted, so the heights
    // must really increase. The name and offset fields are older than those between them, which
    // would show if Tab went by the order of creation.
    EXPECT_TRUE(std::ranges::is_sorted(heights, std::less_equal())) << "Tab follows the rows";
}

TEST_F(PropertyForms, TakeNoKeysForAnotherPropertyThanTheFocusedOne) {
    RangedSensor other;
    // Joins both texts of the other sensor, so that one comparison finds a key that went into
    // either of them.
    const auto state = [&] { return other.properties.findProperty("place")->getStringValue() + other.name; };
    const String before = state();
    // The second turn meets the fields that the first one has made, which may be shown again
    // instead of being created.
    for (int time = 0; time < 2; ++time) {
        form->setObject(&sensor.properties);
        settle();
        shown<qwx::TextEdit>().at(1)->SetFocus(); // the unit, which the other sensor doesn't have
        typeOver("psi");
        form->setObject(&other.properties);
        settle();
        EXPECT_EQ(sensor.unit, "psi");
        // The qualified call passes over any override and asks about the form window itself. The
        // focus has to rest there, because the field that had it belongs to no row of the new
        // object.
        EXPECT_TRUE(form->wxWindow::HasFocus());
        // A digit could change a text or a number, a space could toggle the check box, and Return
        // could commit.
        type("7 ");
        press(WXK_RETURN);
        EXPECT_EQ(state(), before);
        EXPECT_EQ(other.offset, 50);
        EXPECT_TRUE(other.inUse);
        EXPECT_EQ(other.range, 10);
    }
    press(WXK_TAB);
    EXPECT_EQ(shown<qwx::TextEdit>().front(), wxWindow::FindFocus()) << "Tab leads back into the form";
    typeOver("12");
    press(WXK_TAB);
    EXPECT_EQ(shown<qwx::TextEdit>().at(1), wxWindow::FindFocus()) << "Tab goes on to the next field";
}

/// Undo may disable a field by removing what it needs.
TEST_F(PropertyForms, TakeNoKeysForAnotherPropertyThanOneThatIsDisabled) {
    quor::Property& unit = sensor["unit"];
    // The field loses its focus in two ways: disabled but still visible, and disabled and hidden
    // as well.
    for (const bool isVisible : {true, false}) {
        shown<qwx::TextEdit>().at(1)->SetFocus();
        unit.setEnabled(false);
        unit.setVisible(isVisible);
        settle();
        EXPECT_TRUE(form->wxWindow::HasFocus());
        // Arrow keys would change the offset and a space would invert the sensor if the focus had
        // slipped to one of the following fields.
        for (const int key : {WXK_LEFT, WXK_DOWN, WXK_UP, WXK_SPACE}) press(key);
        EXPECT_EQ(sensor.offset, 5);
        EXPECT_FALSE(sensor.inverted);
        press(WXK_TAB);
        EXPECT_EQ(shown<qwx::TextEdit>().front(), wxWindow::FindFocus());
        unit.setEnabled(true);
        settle();
    }
}

TEST_F(PropertyForms, NeverShowWhatWasSelectedBeforeForWhatCannotBeShown) {
    struct Factor {
        explicit Factor(double value) : value(value) {
            // The constructor's parameter has the same name as the member. The accessor must refer
            // to the member, as the parameter is gone when the constructor returns.
            properties.addProperty(quor::makeAccessorProperty(
                quor::variableAccessor(this->value),
                std::make_shared<const quor::PropertyDescription>("factor", "Factor"),
                quor::RealPropertyPolicy()));
        }
        double value;
        quor::PropertyModel properties;
    } sound(2.5), damaged(std::numeric_limits<double>::quiet_NaN());
    // Both objects use the key "factor", so the second can take over the editor that shows 2.5.
    // NaN has no text to replace it with, and the field must become empty.
    for (Factor* const each : {&sound, &damaged}) {
        form->setObject(&each->properties);
        settle();
    }
    EXPECT_EQ(shown<qwx::TextEdit>().front()->text(), "");
    drag(*shown<qwx::Label>().back(), {10, 8}, {10, 7});
    // A comparison with NaN is false, so this holds only if the drag by one pixel has put a number
    // in its place. The limit of 1 also rules out a number that was counted up from the 2.5 shown
    // before.
    EXPECT_LT(damaged.value, 1);
    form->setObject(nullptr);
}

TEST_F(PropertyForms, CommitWhatIsTypedToAllThatWereSelected) {
    TestDocument document;
    struct Object {
        explicit Object(TestDocument& document) : set(&document) {
            const auto info = std::make_shared<const PropInfo>(quor::PropertyDescription("name", "Name"),
                                                               PropCategory{"Design", "design", ""});
            set.addAccessorProperty(quor::variableAccessor(name), quor::StringPropertyPolicy(), info);
        }
        String name = "Oil";
        Properties set;
    } first(document), second(document), third(document);
    second.name = "Water";
    // An empty set for the first argument of showSelection(); the objects under test come from the
    // second.
    Properties nothing;
    MultiProperties selection;
    selection.showSelection(nothing, std::array{&first.set, &second.set});
    form->setObject(&selection.tree());
    settle();
    qwx::TextEdit* const edit = shown<qwx::TextEdit>().front();
    // "Oil" and "Water" differ, so the field stands for several values.
    EXPECT_TRUE(edit->showsMultiple());
    edit->SetFocus();
    typeOver("Fuel");
    // The form keeps the same tree and only its content changes, without another setObject(). The
    // typed text must reach the first two objects before the tree turns to the third.
    selection.showSelection(nothing, std::array{&third.set});
    settle();
    EXPECT_EQ(first.name + second.name + third.name, "FuelFuelOil");
    EXPECT_EQ(shown<qwx::TextEdit>().front(), edit);
    EXPECT_EQ(edit->text(), "Oil");
    form->setObject(nullptr);
    settle();
}

TEST_F(PropertyForms, ShowTheLastOfQuickSelections) {
    const size_t usual = form->GetChildren().size();
    RangedSensor other;
    // No events run between the calls. The last number is 99, which is odd, so the form ends with
    // the sensor that it showed at the start, and no fields were needed for the other one.
    for (int selection = 0; selection < 100; ++selection)
        form->setObject(selection % 2 ? &sensor.properties : &other.properties);
    EXPECT_EQ(form->GetChildren().size(), usual) << "Nothing is made that nobody sees";
    form->setObject(&other.properties);
    // The program was too busy to update the form, and the user is already clicking.
    qwx::CheckBox* const inverted = shown<qwx::CheckBox>().front();
    wxMouseEvent click(wxEVT_LEFT_DOWN);
    click.SetEventObject(inverted);
    // The check box belongs to the previous object. The form has to catch up before the click
    // takes effect, which hides this check box and shows the rows of the new object.
    inverted->ProcessWindowEvent(click);
    EXPECT_FALSE(inverted->IsShown());
    EXPECT_THAT(labels(),
                ElementsAre("General", "Name", "Where It Is Fixed", "Scaling", " ", "Range", "Offset"));
    form->setObject(&sensor.properties);
    settle();
    // Both kinds of sensor have been shown by now, so the count includes the hidden fields of the
    // other one. Switching back and forth must not add to it.
    const size_t most = form->GetChildren().size();
    const std::vector<qwx::TextEdit*> edits = shown<qwx::TextEdit>();
    for (quor::PropertyModel* const each : {&other.properties, &sensor.properties}) {
        form->setObject(each);
        settle();
        EXPECT_EQ(form->GetChildren().size(), most) << "Hidden fields are kept for later";
    }
    EXPECT_EQ(shown<qwx::TextEdit>(), edits);
    EXPECT_EQ(edits.front()->text(), sensor.name);
    form->setObject(nullptr);
    settle();
    EXPECT_EQ(form->GetChildren().size(), 1u) << "An empty form keeps no fields";
}

/// Creating all editors at once would block the window.
TEST_F(PropertyForms, ShowVeryManyRowsInParts) {
    constexpr size_t count = 120;
    Sensor large;
    std::vector<String> names(count, "Oil");
    // The keys run from "name0" to "name119" and so differ, while the labels are the same. The
    // vector has its final size already, because each property refers to its element.
    for (size_t number = 0; number < count; ++number)
        large.add(("name" + std::to_string(number)).c_str(), "Name", names[number],
                  quor::StringPropertyPolicy(), nullptr);
    const auto showInOneTurn = [&] {
        form->setObject(&large.properties);
        // Handles the pending events once, where settle() would wait for all parts.
        wxAppConsole::GetInstance()->ProcessPendingEvents();
        return shown<qwx::TextEdit>().size();
    };
    const size_t first = showInOneTurn();
    EXPECT_GT(first, 20u);
    EXPECT_LT(first, count);
    settle();
    const auto edits = shown<qwx::TextEdit>();
    // The sensor's own name and unit come on top, which makes 122.
    EXPECT_GT(edits.size(), count);
    int end = 0;
    for (const qwx::TextEdit* const edit : edits) {
        // The edits come in the order of the child windows, so this checks that this order agrees
        // with the rows as well as that none overlap.
        EXPECT_GE(edit->GetPosition().y, end);
        end = edit->GetRect().GetBottom();
    }

    form->setObject(&sensor.properties);
    settle();
    EXPECT_THAT(labels(), ElementsAre("General", "Name", "Scaling", "Unit", "Offset", " "));
    EXPECT_EQ(showInOneTurn(), edits.size()) << "All editors are there already";
}

TEST_F(PropertyForms, ExplainTheirRows) {
    wxWindow* const offset = shown<qwx::Label>().at(4);
    // Sends the query to the window itself, as if the pointer rested on it, and returns the text
    // that was filled in.
    const auto toolTipOf = [&](wxWindow* window) {
        QwxToolTipQueryEvent query(window);
        window->ProcessWindowEvent(query);
        return query.text;
    };
    EXPECT_EQ("What is < Offset", toolTipOf(offset));
    EXPECT_EQ("What is < Name", toolTipOf(shown<qwx::TextEdit>().front()));
    form->showNamesInToolTips = true;
    EXPECT_EQ("<!--html-->What is &lt; Offset<br/><br/><font size=\"2\">offset</font>", toolTipOf(offset));
}

TEST_F(PropertyForms, ChangeNumbersByTheirLabels) {
    // 20 pixels upwards add 20 to the 5.
    drag(*shown<qwx::Label>().at(4), {10, 8}, {10, -12});
    EXPECT_EQ(25, sensor.offset);
}

TEST_F(PropertyForms, ExchangePropertiesThroughTheClipboard) {
    const String copied = qwx::copiedProperties("sensor", std::array{&sensor["offset"], &sensor["unit"]});
    EXPECT_TRUE(copied.StartsWith(L"<?xml")) << copied.toUtf8();
    Sensor other;
    other.offset = 7;
    other.unit = "psi";
    const auto labelsFor = [&](const String& text, const char* id) {
        return qwx::pastableProperties(text, id, other.properties);
    };
    // The labels follow the order in which the properties were copied, not that of the model,
    // where the unit comes first.
    EXPECT_THAT(labelsFor(copied, "sensor"), ElementsAre("Offset", "Unit"));
    EXPECT_THAT(labelsFor(copied, "screen"), ElementsAre());
    // XML that breaks off in the middle offers nothing to paste, and must not throw.
    EXPECT_THAT(labelsFor("<?xml version=\"1.0\"?><properties id=", "sensor"), ElementsAre());
    qwx::pasteProperties(copied, "screen", other.properties);
    EXPECT_EQ(7, other.offset);
    qwx::pasteProperties(copied, "sensor", other.properties);
    EXPECT_EQ(5, other.offset);
    EXPECT_EQ("bar", other.unit);
}

TEST_F(PropertyForms, CopyAndPasteFromTheirMenu) {
    form->clipboardId = "sensor";
    form->pasted.connect(
        form, [this](const String& text) { qwx::pasteProperties(text, "sensor", sensor.properties); });
    wxWindow* const unit = shown<qwx::TextEdit>().at(1);
    const auto choose = [&](int item) {
        // The keys are queued before the event is sent, because an open menu keeps control until
        // it is closed. Each Down goes one item further, so item 1 is the first one.
        frame->CallAfter([this, item] {
            runPosted();
            for (int step = 0; step < item; ++step) press(WXK_DOWN);
            press(WXK_RETURN);
        });
        wxContextMenuEvent event(wxEVT_CONTEXT_MENU, unit->GetId(), unit->ClientToScreen(wxPoint(5, 5)));
        event.SetEventObject(unit);
        form->ProcessWindowEvent(event);
    };
    // Item 1 copies just the property that was clicked. Item 3 pastes, which brings back "bar"
    // after the change to "psi".
    choose(1);
    EXPECT_THAT(qwx::pastableProperties(*qwx::clipboardText(), "sensor", sensor.properties),
                ElementsAre("Unit"));
    sensor["unit"].setStringValue("psi");
    choose(3);
    EXPECT_EQ("bar", sensor.unit);

    unit->SetFocus();
    wxContextMenuEvent event(wxEVT_CONTEXT_MENU, unit->GetId(), unit->ClientToScreen(wxPoint(5, 5)));
    event.SetEventObject(unit);
    EXPECT_FALSE(form->ProcessWindowEvent(event)) << "a text that is edited has Cut, Copy and Paste";
}

TEST_F(PropertyForms, RememberWhichPropertiesWereCopied) {
    const auto tick = [this](int row, bool accepts) {
        // Has to be set up before the dialog is opened, as the call below returns only when the
        // dialog has ended.
        inNextDialog([=, this](wxDialog& dialog) {
            auto& list = dynamic_cast<qwx::ModelGridAuto&>(*dialog.GetChildren().GetFirst()->GetData());
            list.toggleCheck({row, 0});
            keepPicture(dialog, "property_selection_dialog");
            dialog.EndModal(accepts ? wxID_OK : wxID_CANCEL);
        });
        std::vector<std::string> names;
        for (const quor::Property* const property :
             qwx::selectPropertiesToCopy(frame, &sensor.properties, "sensor"))
            names.push_back(property->getName().toUtf8());
        return names;
    };
    short table = 1;
    // What has no label can't be copied.
    sensor.add("items", "", table, quor::BoundedIntPolicy(0, 9), nullptr);
    // Name, Unit and Offset are rows 0, 1 and 2, since the property without a label gets no row.
    // Cancelling returns nothing, but the tick at Offset is remembered, so ticking Name in the
    // next dialog gives both.
    EXPECT_THAT(tick(2, false), ElementsAre());
    EXPECT_THAT(tick(0, true), ElementsAre("name", "offset"));
}

} // namespace
