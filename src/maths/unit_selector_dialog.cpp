#include "maths/unit_selector_dialog.h"

#include "maths/units_overview.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"

namespace qtr {

using quor::ModelSelection;
using quor::units::UnitID;

namespace {

void selectRow(qwx::AbstractModelGrid& list, int row) {
    const quor::ModelIndex index(row, 0);
    list.setSelection(ModelSelection(index));
    list.ensureIndexVisible(index);
}

qwx::AbstractModelGrid* createList(wxWindow* parent) {
    auto* const list = new qwx::ModelGridAuto(parent, wxBORDER_THEME);
    list->setSelectionMode(qwx::SelectionMode::Rows);
    list->setSelectionPolicy(qwx::SelectionPolicy::Single);
    list->setDeleteKeyEnabled(false);
    return list;
}

} // namespace

UnitSelectorDialog::UnitSelectorDialog(wxWindow* parent, const quor::String& title,
                                       const quor::units::UnitsModel& offered, const quor::String& quantity)
    : Dialog(parent, title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER, "UnitSelectorDialog"),
      units(offered),
      onlyQuantity(quantity) {
    layOut();
    unitList->selectionChanged.connect(this, [this](const ModelSelection& selection) {
        if (selection.first().isValid()) chooseUnit(selection.first().row());
    });
    unitList->activated.connect(this, [this] { accept(); });
    if (quantityList) {
        quantityList->setModel(&units);
        quantityList->selectionChanged.connect(this, [this](const ModelSelection& selection) {
            if (selection.first().isValid()) showQuantity(selection.first().row());
        });
    }
    unitList->SetFocus();
}

UnitSelectorDialog::~UnitSelectorDialog() {
    unitList->setModel(nullptr);
    if (quantityList) quantityList->setModel(nullptr);
}

void UnitSelectorDialog::layOut() {
    wxWindow* lists = nullptr;
    if (onlyQuantity.empty()) {
        auto* const splitter = new qwx::Splitter(this);
        quantityList = createList(splitter);
        unitList = createList(splitter);
        splitter->split(quantityList, unitList, qwx::SplitDirection::SideBySide);
        lists = splitter;
    } else {
        lists = unitList = createList(this);
    }
    auto* const info = new qwx::Button(this, FindThemedPng("info"));
    info->clicked.connect(this, [this] { showUnitsOverview(this, units); });
    auto* const ok = qwx::createOkButton(this);

    auto buttons = qwx::SizerChain::horizontal();
    buttons.add(info).addSpacer(0, 1).add(ok).add(qwx::createCancelButton(this));
    auto all = qwx::SizerChain::vertical();
    all.add(lists, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    SetMinSize({qwx::lengthForTexts(quantityList ? 450 : 300), 350});
    setContent(all, GetMinSize(), "UnitSelectorDialog/geometry");
}

void UnitSelectorDialog::setSelection(const UnitID& unit) {
    const bool isOffered = onlyQuantity.empty() || unit.quantity == onlyQuantity;
    const UnitID wanted = isOffered ? unit : UnitID{{}, onlyQuantity};
    int row = units.indexOfQuantity(wanted.quantity);
    if (row < 0 && quantityList) row = 0;
    if (row < 0 || row >= units.rowCount()) return;
    if (quantityList) selectRow(*quantityList, row);
    showQuantity(row);
    const quor::units::Unit* const found = quantity->findUnitById(wanted.unit);
    if (found) selectRow(*unitList, static_cast<int>(found - quantity->units.data()));
}

void UnitSelectorDialog::clearSelection() {
    unitList->clearSelection();
}

void UnitSelectorDialog::accept() {
    if (unitList->selection().isEmpty())
        cancel();
    else
        Dialog::accept();
}

void UnitSelectorDialog::showQuantity(int row) {
    quantity = units.rows()[row].get();
    chosen = {{}, quantity->id};
    unitList->setModel(units.rows()[row].get());
    if (quantity->units.empty()) return;
    selectRow(*unitList, 0);
    chooseUnit(0);
}

void UnitSelectorDialog::chooseUnit(int row) {
    chosen = quantity->units[row].id;
}

} // namespace qtr
