#include "widgets/grid/generic_model_editor.h"

#include <wx/sizer.h>

#include "framework/models/model.h"
#include "widgets/core/button.h"
#include "widgets/graphics/display_scale.h"
#include "widgets/grid/model_grid.h"

namespace qwx {

wxBoxSizer* GenericModelEditor::create(wxWindow* parent, int newOptions) {
    options = newOptions;
    constexpr long style = wxVSCROLL | wxHSCROLL | wxBORDER_THEME;
    if (options & (PlainGrid | StretchLastColumn)) {
        list = new ModelGrid(parent, style);
    } else {
        list = new ModelGridAuto(parent, style);
    }
    if (options & StretchLastColumn) list->setStretchColumn(AbstractGrid::lastColumn);
    list->setHotTracking(true);

    auto* const sizer = new wxBoxSizer(wxHORIZONTAL);
    sizer->Add(list, 1, wxEXPAND);
    auto* const buttons = new wxBoxSizer(wxVERTICAL);
    const auto addButton = [&](int option, const char* text, void (GenericModelEditor::*action)()) {
        if (!(options & option)) return;
        auto* const button = new Button(parent, text);
        button->clicked.connect(this, action);
        buttons->Add(button, 0, wxEXPAND | wxBOTTOM, defaultBorder());
    };
    addButton(AddButton, "&Add", &GenericModelEditor::add);
    addButton(RemoveButton, "&Remove", &GenericModelEditor::remove);
    sizer->Add(buttons, 0, wxLEFT, buttons->IsEmpty() ? 0 : defaultBorder());
    return sizer;
}

void GenericModelEditor::setModel(quor::Model* model) {
    list->setModel(model);
}

void GenericModelEditor::setEditorFactory(quor::ModelEditorFactory* factory) {
    list->setEditorFactory(factory);
}

void GenericModelEditor::setCellRenderer(quor::RCPtr<IGridCellRenderer> renderer) {
    list->setCellRenderer(std::move(renderer));
}

const quor::ModelSelection& GenericModelEditor::selection() const {
    return list->selection();
}

void GenericModelEditor::endEdit() {
    list->endEdit(true);
}

void GenericModelEditor::add() {
    endEdit();
    if (options & AddInsertsRow && list->model()) {
        list->model()->rootModel()->insertNew(list->model()->mapSelectionToRoot(selection()));
    }
}

void GenericModelEditor::remove() {
    endEdit();
    if (options & RemoveErasesSelection && list->model()) {
        list->model()->rootModel()->eraseSelection(list->model()->mapSelectionToRoot(selection()));
    }
}

} // namespace qwx
