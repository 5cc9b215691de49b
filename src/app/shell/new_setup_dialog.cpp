/*
 * Offers the types of display in a sortable list and returns the chosen one. Each NewSetupItem
 * copies its texts and size from the display type tables, and NewSetupItemTraits turns the items
 * into columns. fill() puts the items into `items` and shows them through `sorted`, while the
 * selection is set and read by rows of `items`. For a conversion, the caller also calls
 * showConversionOptions(), which reveals controls that the constructor hides.
 */
#include "app/shell/new_setup_dialog.h"

#include <numeric>

#include <wx/settings.h>

#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/displaytypes/display_type_table.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/grid_columns_setting.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/label_selectable.h"
#include "widgets/layout/sizer_chain.h"

using quor::String;
using quor::translate;

NewSetupItem::NewSetupItem(uint16_t displayType) : displayType(displayType) {
    const DisplayTypeInfo& type = displayTypeInfo(displayType);
    // The name in the table comes first; the type's own name stands in if there is no entry or its
    // name is empty.
    if (const DisplayTypeTableEntry* entry = findDisplayTypeById(displayType)) name = String(entry->name);
    if (name.empty()) name = String(type.name);
    description = type.shortDescription.text();
    width = int(type.width);
    height = int(type.height);
    resolution = String("%0x%1").arg(width).arg(height);
}

String NewSetupItem::toolTip() const {
    return name + "\n" + resolution + "\n" + description;
}

NewSetupItemTraits::NewSetupItemTraits() {
    const auto add = [this](const char* title, const char* sizeText,
                            String NewSetupItem::* field) -> Column& {
        Column& column = columns.emplace_back();
        column.text = translate(title);
        // A sample of typical text, never shown: fill() measures it to find the width of the
        // column.
        column.sizeText = sizeText;
        column.flags = quor::ModelFlag::ReadOnlyCell;
        column.textGetter = [field](const NewSetupItem& item) { return item.*field; };
        column.secondTextGetter = &NewSetupItem::toolTip;
        return column;
    };
    add("Display", "ABC1234-56789", &NewSetupItem::name);
    // Sorted as a number, since as text "1024x600" would come before "800x480". The keys are
    // 10240600 and 8000480, so width decides first and height second, as long as heights stay
    // below 10000.
    add("Resolution", "88888x88888", &NewSetupItem::resolution).roleGetters[quor::ValueRole::SortKey] =
        [](const NewSetupItem& item) { return quor::Variant(item.width * 10000 + item.height); };
    add("Description", "Display Description Information", &NewSetupItem::description);
}

NewSetupDialog::NewSetupDialog(wxWindow* parent, const String& title)
    : Dialog(parent, title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER, "NewSetupDialog"),
      information(new qwx::LabelSelectable(this)),
      grid(new qwx::ModelGrid(this)),
      resize(new qwx::CheckBox(this, translate("Resize Gauges and Fonts"))) {
    information->Hide();
    resize->SetValue(true);
    resize->Hide();
    fill();

    auto* const okButton = qwx::createOkButton(this);
    // Nothing is selected at first. The button follows the selection from here on.
    okButton->Disable();
    grid->gridSelectionChanged.connect(
        this, [okButton](const quor::ModelSelection& selection) { okButton->Enable(!selection.isEmpty()); });
    // Activating a row accepts the dialog without the OK button, so accept() checks the selection
    // again.
    grid->activated.connect(this, [this] { accept(); });

    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(okButton).add(qwx::createCancelButton(this));
    auto content = qwx::SizerChain::vertical();
    content.add(information, 0, wxEXPAND).add(grid, 1, wxEXPAND).add(resize).add(buttons, 0, wxEXPAND);
    setContent(content, {480, 480}, "NewSetupDialog/geometry",
               {std::make_shared<qwx::GridColumnsSetting>(*grid, "NewSetupDialog/columns")});
}

void NewSetupDialog::fill() {
    // Selectable types without an entry in the table are left out.
    for (const uint16_t type : selectableDisplayTypes())
        if (findDisplayTypeById(type)) items.append(NewSetupItem(type));
    // The grid shows the sorted proxy, and `items` keeps the order in which it was filled.
    sorted.setSourceModel(&items);
    sorted.setSort(0, quor::ModelSortMode::Ascending);
    grid->setSelectionMode(qwx::SelectionMode::Rows);
    grid->setDeleteKeyEnabled(false);
    grid->behaviour.keepsSelectionByModel = true;
    grid->setModel(&sorted);
    qwx::addHeaderView(*grid).attachSortProxy(sorted);
    std::vector<int> widths;
    for (const auto& column : items.traits().columns)
        widths.push_back(grid->GetTextExtent(column.sizeText + "    ").x);
    grid->setColumnWidths(widths);
    const int scrollBarWidth = wxSystemSettings::GetMetric(wxSYS_VSCROLL_X, grid);
    // The sum starts with the scroll bar, so that it doesn't cover a column: widths of 100, 90 and
    // 200 with a bar of 17 give 407.
    grid->SetMinSize({std::accumulate(widths.begin(), widths.end(), scrollBarWidth), wxDefaultCoord});
    grid->setStretchColumn(qwx::AbstractGrid::lastColumn);
}

void NewSetupDialog::selectDisplayType(uint16_t displayType) {
    for (int row = 0; row < items.rowCount(); ++row) {
        if (items.rows()[row].displayType != displayType) continue;
        // The row counts in `items`, not in the order on the screen.
        grid->setModelSelection(quor::ModelSelection(quor::ModelIndex(row, 0)));
        return;
    }
}

uint16_t NewSetupDialog::selectedDisplayType() const {
    const quor::ModelIndex index = grid->modelSelection().first();
    // Without a selection the index isn't valid, and 0 stands for no type.
    return items.isValid(index) ? items.rowAt(index).displayType : 0;
}

void NewSetupDialog::showConversionOptions(const String& text) {
    information->SetValue(text);
    // An empty text hides the label, but the check box is shown in either case. Layout() then
    // makes room for what has appeared.
    information->Show(!text.empty());
    resize->Show();
    Layout();
    grid->SetFocus(); // else the text gets the focus, and the arrow keys don't reach the list
}

bool NewSetupDialog::resizesGaugesAndFonts() const {
    return resize->IsChecked();
}

void NewSetupDialog::accept() {
    // Without a selection the dialog simply stays open, so a caller that sees it accepted gets a
    // type other than 0.
    if (selectedDisplayType()) Dialog::accept();
}
