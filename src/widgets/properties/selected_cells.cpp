#include "widgets/properties/selected_cells.h"

#include <vector>

#include "widgets/grid/model_grid.h"
#include "widgets/grid/next_row.h"

namespace quor {

RCPtr<Property> propertyOfSelectedCells(const ModelIndex& edited, ModelEditorHost* host,
                                        const CellProperty& propertyOf) {
    RCPtr<Property> property = propertyOf(edited.row());
    const auto* const grid = dynamic_cast<const qwx::AbstractModelGrid*>(host);
    if (!grid || !grid->modelSelection().contains(edited)) return property;
    std::vector<RCPtr<Property>> members;
    std::vector<Property*> pointers;
    for (const int row : grid->modelSelection().rows()) {
        if (!grid->modelSelection().contains({row, edited.column()})) continue;
        members.push_back(row == edited.row() ? property : propertyOf(row));
        if (members.back()) pointers.push_back(members.back().get());
    }
    if (!property && !pointers.empty()) property = pointers.front();
    if (pointers.size() < 2) return property;
    const RCPtr<Property> common = property->createMultiProperty(pointers);
    return common ? common : property;
}

wxWindow* createCellEditor(const RCPtr<Property>& property, Model* model, wxWindow* parent) {
    wxWindow* const editor = property ? property->createEditor({model, parent, true}) : nullptr;
    if (!editor) return nullptr;
    // It may still write when the next one is open.
    editor->Bind(wxEVT_DESTROY, [property](wxWindowDestroyEvent& event) { event.Skip(); });
    qwx::endEditWhenConfirmed(*editor);
    return editor;
}

} // namespace quor
