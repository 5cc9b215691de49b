#include "features/leds/led_condition_table.h"

#include <wx/window.h>

#include "widgets/grid/next_row.h"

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
    if (editor) {
        editor->Bind(wxEVT_DESTROY, [property](wxWindowDestroyEvent& event) { event.Skip(); });
        qwx::endEditWhenConfirmed(*editor);
    }
    edited = property.get();
    return editor;
}

void LEDConditionTable::onNodeEvent(const SetupNodeEvent&) {
    const quor::Guard self(this);
    if (edited) edited->notifyValueChanged();
    if (self.isAlive()) notifyChanged();
}
