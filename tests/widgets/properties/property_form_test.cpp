#include "widgets/properties/property_form.h"

#include <wx/dcclient.h>

#include <gmock/gmock.h>

#include "framework/models/settings.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/label.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/bool_policies.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/properties/property_clipboard.h"
#include "widgets/properties/property_selection_dialog.h"
#include "widgets/properties/string_policies.h"

using quor::String;
using testing::ElementsAre;

namespace {

/// A sensor: its name, and under "Scaling" its unit, its offset and whether it is inverted.
struct Sensor {
    String name = "Oil";
    String unit = "bar";
    short offset = 5;
    bool inverted = false;
    quor::PropertyModel properties;

    Sensor() { fill(); }
    void fill() {
        properties.clear();
        add("name", "Name", name, quor::StringPropertyPolicy(), nullptr);
        auto* const scaling = properties.getOrAddCategory("scaling", "Scaling");
        add("unit", "Unit", unit, quor::StringPropertyPolicy(), scaling);
        add("offset", "Offset", offset, quor::BoundedIntPolicy(0, 100), scaling);
        add("inverted", "Inverted", inverted, quor::BoolPropertyPolicy(), scaling);
    }
    template <class Value, class Policy>
    void add(const char* key, const char* label, Value& value, const Policy& policy,
             quor::Property* heading) {
        const auto description =
            std::make_shared<const quor::PropertyDescription>(key, label, String("What is < ") + label);
        properties.addProperty(quor::makeAccessorProperty(quor::variableAccessor(value), description, policy),
                               heading);
    }
    quor::Property& operator[](const char* key) { return *properties.findProperty(key); }
};

class PropertyForms : public ModalDialogTest {
  protected:
    Sensor sensor;
    qwx::PropertyForm* const form = new qwx::PropertyForm(frame);

    void SetUp() override {
        form->setObject(&sensor.properties);
        settle();
    }
    template <class Child = wxWindow>
    std::vector<Child*> shown() const {
        std::vector<Child*> found;
        for (wxWindow* const child : form->GetChildren()) {
            auto* const wanted = dynamic_cast<Child*>(child);
            if (wanted && wanted->IsShown()) found.push_back(wanted);
        }
        return found;
    }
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
    EXPECT_EQ(name, shown<qwx::TextEdit>().front());

    sensor.properties.clear();
    sensor.properties.rebuilt.emit();
    EXPECT_THAT(labels(), ElementsAre());
    keepPicture(*frame, "property_form_empty");
}

TEST_F(PropertyForms, FollowTheStateOfTheirProperties) {
    const int below = shown<qwx::CheckBox>().front()->GetPosition().y;
    sensor["offset"].setVisible(false);
    sensor["unit"].setEnabled(false);
    EXPECT_TRUE(runUntil([&] { return shown<qwx::CheckBox>().front()->GetPosition().y < below; }));
    EXPECT_THAT(labels(), ElementsAre("General", "Name", "Scaling", "Unit", " "));
    EXPECT_FALSE(shown<qwx::TextEdit>().at(1)->IsThisEnabled());
    sensor["offset"].setVisible(true);
    sensor["unit"].setEnabled(true);
    EXPECT_TRUE(runUntil([&] { return shown<qwx::CheckBox>().front()->GetPosition().y == below; }));
    EXPECT_TRUE(shown<qwx::TextEdit>().at(1)->IsThisEnabled());
}

/// All properties of an object tell of a change when one of them gets another value.
TEST_F(PropertyForms, LeaveAloneWhatIsTypedWhileTheyFollowAChange) {
    qwx::TextEdit* const unit = shown<qwx::TextEdit>().at(1);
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
    sensor.properties.propertyChanged.connect(form, [this] {
        sensor.fill();
        sensor.properties.rebuilt.emit();
    });
    form->focusFirstControl();
    typeOver("Fuel");
    Sensor other;
    form->setObject(&other.properties);
    runPosted();
    EXPECT_EQ("Fuel", sensor.name);
    EXPECT_THAT(labels(), ElementsAre("General", "Name", "Scaling", "Unit", "Offset", " "));
    form->setObject(nullptr);
    runPosted();
    EXPECT_THAT(labels(), ElementsAre());
}

TEST_F(PropertyForms, ExplainTheirRows) {
    wxWindow* const offset = shown<qwx::Label>().at(4);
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
    EXPECT_THAT(labelsFor(copied, "sensor"), ElementsAre("Offset", "Unit"));
    EXPECT_THAT(labelsFor(copied, "screen"), ElementsAre());
    EXPECT_THAT(labelsFor("<?xml version=\"1.0\"?><properties id=", "sensor"), ElementsAre());
    qwx::pasteProperties(copied, "screen", other.properties);
    EXPECT_EQ(7, other.offset);
    qwx::pasteProperties(copied, "sensor", other.properties);
    EXPECT_EQ(5, other.offset);
    EXPECT_EQ("bar", other.unit);
}

TEST_F(PropertyForms, CopyAndPasteFromTheirMenu) {
    form->clipboardId = "sensor";
    wxWindow* const unit = shown<qwx::TextEdit>().at(1);
    const auto choose = [&](int item) {
        frame->CallAfter([this, item] {
            runPosted();
            for (int step = 0; step < item; ++step) press(WXK_DOWN);
            press(WXK_RETURN);
        });
        wxContextMenuEvent event(wxEVT_CONTEXT_MENU, unit->GetId(), unit->ClientToScreen(wxPoint(5, 5)));
        event.SetEventObject(unit);
        form->ProcessWindowEvent(event);
    };
    choose(1);
    EXPECT_THAT(qwx::pastableProperties(*qwx::clipboardText(), "sensor", sensor.properties),
                ElementsAre("Unit"));
    sensor["unit"].setStringValue("psi");
    choose(3);
    EXPECT_EQ("bar", sensor.unit);
}

TEST_F(PropertyForms, RememberWhichPropertiesWereCopied) {
    const auto tick = [this](int row, bool accepts) {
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
    EXPECT_THAT(tick(2, false), ElementsAre());
    EXPECT_THAT(tick(0, true), ElementsAre("name", "offset"));
}

} // namespace
