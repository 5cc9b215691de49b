#include "features/leds/led_condition_table.h"

#include <wx/window.h>

#include "features/leds/selected_leds.h"
#include "widgets/inputs/spin_box.h"

LEDConditionTable::LEDConditionTable(Item condition)
    : item(std::move(condition)), undoTarget(item->getSetup()) {
    item->addListener(this);
}

LEDConditionTable::~LEDConditionTable() {
    item->removeListener(this);
}

wxWindow* LEDConditionTable::createEditor(wxWindow* parent, quor::Model*, const quor::ModelIndex& index,
                                          const quor::ModelEditorStyle&, quor::ModelEditorHost* host) {
    if (!item->isValid() || index.row() < 0 || index.row() >= rowCount()) return nullptr;
    const quor::RCPtr<quor::Property> property = editedProperty(index, host);
    wxWindow* const editor = property ? property->createEditor({this, parent, true}) : nullptr;
    // The editor holds its property: it may still write when the next one is open.
    if (editor) editor->Bind(wxEVT_DESTROY, [property](wxWindowDestroyEvent& event) { event.Skip(); });
    // Arrows would go on to change a number that is confirmed already.
    for (wxWindow* const part : editor&& host ? editor->GetChildren() : wxWindowList())
        if (auto* const number = dynamic_cast<qwx::SpinBox*>(part))
            number->entered.connect(number, [host](int64_t) { host->endEdit(true); });
    endEditByEnter(editor, host);
    edited = property.get();
    return editor;
}

void LEDConditionTable::onNodeEvent(const SetupNodeEvent&) {
    const quor::Guard self(this);
    if (edited) edited->notifyValueChanged();
    if (self.isAlive()) notifyChanged();
}
