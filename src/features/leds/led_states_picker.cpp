/*
 * Shows a condition's LED states in a panel and offers them as a property whose value is the
 * condition itself. The property always refers to the same condition: setting it merges the states
 * of another one into it, by way of the blob that toVariant() also produces. The panel reads the
 * condition at each paint and is refreshed when its setup changes.
 */
#include "features/leds/led_states_picker.h"

#include <wx/dcclient.h>

#include "features/leds/led_item_dialog.h"
#include "features/leds/led_rule_items.h"
#include "features/leds/led_states_model.h"
#include "features/leds/state_list_blob.h"
#include "setup/store/setup_item_adaptor.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/layout/sizer_chain.h"

// The layout is read only here, so a picker keeps the LEDs it started with. The width sets the
// size of the squares, hence the full repaint on resize.
LEDStatesPicker::LEDStatesPicker(wxWindow* parent, const quor::RCPtr<SetupItem>& condition, long style)
    : Panel(parent, style | wxTAB_TRAVERSAL | wxFULL_REPAINT_ON_RESIZE, "LEDStatesPicker"),
      button(new qwx::Button(this, "...")),
      condition(condition),
      painter(ledLayoutFor(*condition)) {
    quor::AssignHelpId("LEDStatesPicker/button", button);
    button->SetMinSize({button->GetTextExtent(L"....").x + 4 * qwx::defaultBorder(), wxDefaultCoord});
    SetSizer(qwx::SizerChain::horizontal().addSpacer(0, 1).add(button, 0, wxEXPAND).build());
    setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_WINDOW));
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { paint(); });
    watcher.watch(&condition->getSetup());
    watcher.changed.connect(this, [this] { Refresh(); });
}

void LEDStatesPicker::paint() {
    wxPaintDC dc(this);
    dc.SetBackground(wxBrush(GetBackgroundColour()));
    dc.Clear();
    // The squares end where the button begins. An invalid condition is drawn as if it had no
    // states.
    painter.draw(dc, wxRect(GetClientSize() - wxSize(button->GetSize().x, 0)), *condition);
}

// ---- The property

quor::PropertyAccessor<LEDStatesPropertyPolicy::Value> LEDStatesPropertyPolicy::accessor() const {
    return {[item = condition] { return item; },
            [item = condition](const Value& other) {
                // Null and the condition itself are skipped, since neither brings states to copy.
                if (other && other != item) mergeStatesFromBlob(item.get(), saveStatesToBlob(other.get()));
            },
            [item = condition] { return item->isValid(); }};
}

quor::Variant LEDStatesPropertyPolicy::toVariant(const Value& shown) const {
    return saveStatesToBlob(shown.get());
}

std::optional<LEDStatesPropertyPolicy::Value> LEDStatesPropertyPolicy::fromVariant(
    const quor::Variant& image) const {
    // Writes to the condition at once, although the method is const. The returned value is the
    // condition itself, so passing it to the accessor's setter changes nothing more.
    const SetupUndoScope scope(*condition, quor::translate("Set LED States"));
    mergeStatesFromBlob(condition.get(), image);
    return condition;
}

void LEDStatesPropertyPolicy::serialize(quor::TypedProperty<Value>& property, quor::Archive& archive) const {
    LEDStatesModel(property.getValue()).serialize(archive);
}

wxWindow* LEDStatesPropertyPolicy::createEditor(quor::TypedProperty<Value>& property,
                                                const quor::PropertyEditorContext& context,
                                                long style) const {
    const Value edited = property.getValue();
    auto* const picker = new LEDStatesPicker(context.parent, edited, style);
    if (!openStates) return picker;
    // The handler holds its own copies of the condition and the callback, so it doesn't depend on
    // this policy. The condition may have become invalid by the time of the click.
    picker->button->clicked.connect(&property, [edited, open = openStates] {
        if (edited->isValid()) open(edited)->bringUp();
    });
    return picker;
}

// Matches the extern template declaration in the header, so the code is instantiated only here.
template class quor::Property2<LEDStatesPropertyPolicy::Value, LEDStatesPropertyPolicy>;
