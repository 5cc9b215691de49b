/*
 * These tests show a gauge's properties in a form and change the gauge from several sides: by
 * typing, through the setup, by undo and by deleting it. The form updates itself later, so the
 * tests call settle() or runUntil() before they read its edits.
 */
#include "gauges/gauge_properties.h"

#include <gtest/gtest.h>

#include "gauges/box_gauge.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/item_references.h"
#include "setup/pickers/channel_picker.h"
#include "support/window_test.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/properties/property_form.h"
#include "widgets/windows/app.h"

namespace {

class GaugePropertyForms : public WindowTest, protected BoxSetup {
  protected:
    GaugePropertyForms() : BoxSetup(DISPLAY_JW6) {}
    ~GaugePropertyForms() override { qwx::App::useTheme(qwx::ThemeMode::Native); }
};

/// Returns the edit that shows the text; null if there is none.
qwx::TextEdit* editWithText(wxWindow& parent, const char* text) {
    // Searches depth first and returns the first edit whose whole text matches, so the text must
    // be unique in the form for a certain hit.
    for (wxWindow* const child : parent.GetChildren()) {
        auto* const edit = dynamic_cast<qwx::TextEdit*>(child);
        if (edit && edit->GetValue() == quor::String(text)) return edit;
        if (auto* const inner = editWithText(*child, text)) return inner;
    }
    return nullptr;
}

TEST_F(GaugePropertyForms, EditAGaugeFollowItsRowsAndOutliveIt) {
    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
    frame->SetClientSize(420, 900);
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        // Each pass ends with an empty page, so 'A' names the new box in the second theme too.
        addBox("A");
        auto* const form = new qwx::PropertyForm(frame);
        form->SetSize(420, 900);
        form->setObject(&named('A')->properties().tree());
        // The rebuild is only queued here, and the input changes before it runs. The form has to
        // cope with both at once.
        named('A')->queuePropertyRebuild();
        named('A')->setInput(RID_WARNING_1_SOURCE, oil.displayChannel());
        settle();

        const auto input = [&] { return findIn<ChannelPicker>(*form)->text(); };
        // The input set above belongs to the first warning. The picker found here is the one for
        // RID_CHANNEL, which is still empty.
        EXPECT_EQ(input(), "");
        {
            const SetupUndoScope step(*setup, "Paste");
            // No channel has this name, so the reference is stored without a target and the picker
            // must say so.
            setReferenceByName(*named('A')->item(), RID_CHANNEL, TID_OUTPUT, "Fuel");
        }
        settle();
        EXPECT_EQ(input(), "Missing channel 'Fuel'");
        history.undo();
        settle();
        EXPECT_EQ(input(), "");

        ASSERT_TRUE(editWithText(*form, "A"));
        typeOver(*editWithText(*form, "A"), "B");
        press(WXK_RETURN);
        ASSERT_TRUE(runUntil([&] { return named('B') != nullptr; }));
        keepPicture(*form, mode == qwx::ThemeMode::Dark ? "gauge_properties_dark" : "gauge_properties_light");
        history.undo();
        settle();
        EXPECT_TRUE(editWithText(*form, "A"));

        // Leaves unfinished text in the edit, so the gauge disappears while the form is still
        // being typed into.
        type("C");
        model.clear();
        settle();
        EXPECT_FALSE(editWithText(*form, "10"));
        form->Destroy();
    }
}

TEST_F(GaugePropertyForms, ShowTheUnitsOfLimits) {
    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
    // The sensor's unit and the displayed unit differ on purpose: the limit must follow the
    // displayed one.
    oil.setSensorUnits(quor::units::UnitID::fromText("pressure:bar"));
    oil.overrideDisplayUnits(quor::units::UnitID::fromText("pressure:psi"));
    addBox("A");
    named('A')->setInput(RID_WARNING_1_SOURCE, oil.displayChannel());
    auto* const form = new qwx::PropertyForm(frame);
    form->SetSize(420, 1800);
    form->setObject(&named('A')->properties().tree());
    settle();
    wxWindow* const label = wxWindow::FindWindowByLabel(wxS("Threshold"), form);
    ASSERT_TRUE(label);
    // Finds the edit by its place directly after its label.
    auto& threshold = dynamic_cast<qwx::DoubleEdit&>(*label->GetNextSibling());
    EXPECT_EQ(threshold.endText(), "psi");
    {
        const SetupUndoScope step(*setup, "Filter");
        // A filter now stands between the channel and the warning, and the unit has to come
        // through it unchanged.
        InputModifierChain(named('A')->item(), RID_WARNING_1_SOURCE).addFilter();
    }
    settle();
    EXPECT_EQ(threshold.endText(), "psi");
}

} // namespace
