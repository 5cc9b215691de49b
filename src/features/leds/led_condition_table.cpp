/*
 * Ties a table to one condition and makes the editors of its cells. It listens to the item from
 * construction to destruction and passes each event first to the property being edited, then to
 * its own listeners.
 */
#include "features/leds/led_condition_table.h"

#include "widgets/properties/cell_editors.h"

LEDConditionTable::LEDConditionTable(Item condition)
    : item(std::move(condition)), undoTarget(item->getSetup()) {
    item->addListener(this);
}

LEDConditionTable::~LEDConditionTable() {
    item->removeListener(this);
}

wxWindow* LEDConditionTable::createEditor(wxWindow* parent, quor::Model*, const quor::ModelIndex& index,
                                          const quor::ModelEditorStyle&, quor::ModelEditorHost*) {
    if (!item->isValid() || index.row() < 0 || index.row() >= rowCount()) return nullptr;
    const quor::RCPtr<quor::Property> property = createProperty(index.row(), index.column());
    // A guarded pointer that doesn't own the property and turns null once the editor has released
    // it.
    edited = property.get();
    return quor::createCellEditor(property, this, parent);
}

void LEDConditionTable::onNodeEvent(const SetupNodeEvent&) {
    // Updating the editor may delete this table, so the guard is checked before notifyChanged().
    const quor::Guard self(this);
    if (edited) edited->notifyValueChanged();
    if (self.isAlive()) notifyChanged();
}
