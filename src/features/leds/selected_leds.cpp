/*
 * Joins the properties of the selected cells in the edited column into one, so that a single
 * editor serves them all. Without such a group, the edited cell's own property is returned.
 */
#include "features/leds/selected_leds.h"

#include <vector>

#include "widgets/grid/model_grid.h"

quor::RCPtr<quor::Property> propertyOfSelectedLeds(const quor::ModelIndex& edited,
                                                   quor::ModelEditorHost* host,
                                                   const LedProperty& propertyOf) {
    quor::RCPtr<quor::Property> property = propertyOf(edited.row());
    const auto* const grid = dynamic_cast<const qwx::AbstractModelGrid*>(host);
    if (!property || !grid || !grid->modelSelection().contains(edited)) return property;
    // Keeps the properties alive while `pointers` hands them on as raw pointers.
    std::vector<quor::RCPtr<quor::Property>> members;
    std::vector<quor::Property*> pointers;
    for (const int row : grid->modelSelection().rows()) {
        // A row may be selected in other columns only.
        if (!grid->modelSelection().contains({row, edited.column()})) continue;
        members.push_back(row == edited.row() ? property : propertyOf(row));
        if (members.back()) pointers.push_back(members.back().get());
    }
    if (pointers.size() < 2) return property;
    const quor::RCPtr<quor::Property> common = property->createMultiProperty(pointers);
    return common ? common : property;
}
