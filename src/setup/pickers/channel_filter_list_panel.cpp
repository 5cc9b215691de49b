/*
 * Combines a list of a chain's filters with a form for the selected one, and wraps both in a
 * dialog. `setChain` builds the list model and connects its signals. Changes of the selection or
 * the model lead to `showSelected`, which hands the filter to the form. Edits in the list and in
 * the form both end in the panel's `edited` signal.
 */
#include "setup/pickers/channel_filter_list_panel.h"

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/panels/setup_keys.h"
#include "setup/pickers/channel_filter_form.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using qwx::GenericModelEditor;

namespace {

/// Lays out its children in a row, or in a column if there is too little width. Always requests the height of
/// the column, so that both layouts fit.
class FoldingSizer final : public wxBoxSizer {
  public:
    FoldingSizer() : wxBoxSizer(wxVERTICAL) {}

    // Example: a list of 240x100, a gap of 10x10 and a form of 200x150 need 450x150 as a row and
    // 240x260 as a column. At a width of 500 `isRow` becomes true, at 400 false, and both times
    // 240x260 is returned.
    wxSize CalcMin() override {
        isRow = m_size.x >= minimumAs(wxHORIZONTAL).x;
        return minimumAs(wxVERTICAL);
    }
    // The size passed in belongs to the column, so the minimum is calculated again. This also sets
    // the orientation that the base class uses to place the children.
    void RepositionChildren(const wxSize&) override {
        wxBoxSizer::RepositionChildren(minimumAs(isRow ? wxHORIZONTAL : wxVERTICAL));
    }

  private:
    wxSize minimumAs(int orientation) {
        SetOrientation(orientation);
        return wxBoxSizer::CalcMin();
    }

    bool isRow = false;
};

} // namespace

ChannelFilterListPanel::ChannelFilterListPanel(wxWindow* parent, int options)
    : Panel(parent),
      form(new ChannelFilterForm(this, options & KindsInComboBox ? ChannelFilterForm::KindsIn::ComboBox
                                                                 : ChannelFilterForm::KindsIn::List)) {
    constexpr int leastColumnWidth = 48;
    constexpr int leastRows = 4; // including the title
    constexpr auto parts = GenericModelEditor::AddButton | GenericModelEditor::RemoveButton |
                           GenericModelEditor::UpButton | GenericModelEditor::DownButton |
                           GenericModelEditor::RemoveErasesSelection | GenericModelEditor::ButtonsBelow |
                           GenericModelEditor::StretchLastColumn;
    wxSizer* const list =
        editor.create(this, parts.withIf(!(options & WithoutHeader), GenericModelEditor::Header));
    qwx::AbstractModelGrid& grid = editor.grid();
    // The form was created first, in the initializer list, and would otherwise come first in the
    // tab order.
    grid.MoveBeforeInTabOrder(form);
    grid.setSelectionMode(qwx::SelectionMode::Rows);
    grid.behaviour.keepsSelectionByModel = true;
    grid.setResizeMargin(1);
    grid.setMinimumColumnWidth(leastColumnWidth);
    // Four rows of 20 pixels, for example, give a least height of 80.
    grid.SetMinSize({qwx::MeasureDc(GetFont()).GetTextExtent(L"MAXIMUM SINCE RESET XXXX").x,
                     leastRows * int(grid.rowAxis().defaultItemSize())});
    grid.selectionChanged.connect(this, &ChannelFilterListPanel::showSelected);
    editor.button(GenericModelEditor::Action::Add)->clicked.connect(this, [this] {
        if (filters) runGuarded(this, [this] { add(); });
    });
    if (!(options & KindsInComboBox)) form->SetMinSize({-1, grid.GetMinSize().y}); // the form's list scrolls
    // Stays disabled until `showSelected` finds a filter of a known type.
    form->Disable();
    form->edited.connect(this, [this] { edited.emit(); });
    auto* const sizer = new FoldingSizer;
    sizer->Add(list, 0, wxEXPAND);
    // The spacer has equal sides, so it separates the parts in a row as well as in a column.
    sizer->Add(qwx::defaultBorder(), qwx::defaultBorder());
    sizer->Add(form, 1, wxEXPAND);
    SetSizer(sizer);
}

// The grid is destroyed after the members, so it must be detached from `filters` first.
ChannelFilterListPanel::~ChannelFilterListPanel() {
    editor.setEditorFactory(nullptr);
    editor.setModel(nullptr);
}

void ChannelFilterListPanel::setChain(const InputModifierChain& chain) {
    // The editor refers to the old model, so it is detached before `reset` destroys that model.
    editor.setEditorFactory(nullptr);
    editor.setModel(nullptr);
    filters.reset();
    if (chain.getOwner()) {
        filters = std::make_unique<ChannelFilter::ListModel>(chain);
        editor.setModel(filters.get());
        editor.setEditorFactory(filters.get());
        // Selected before the signals are connected. The call at the end shows this row, or clears
        // the form if there is no chain.
        if (filters->rowCount() > 0) editor.grid().setSelection(quor::ModelSelection({0, -1}));
        filters->changed.connect(this, [this] { showSelected(); });
        filters->edited.connect(this, [this] { edited.emit(); });
    }
    showSelected();
}

// Needs `filters`, which the button's handler checks. A display that lacks `defaultFilterTid` gets
// its own default type instead.
void ChannelFilterListPanel::add() {
    const DisplayTypeInfo& display = filters->getChain().getSetup().getDisplayType();
    const quor::ModelIndex added = filters->addFilter(
        display.supportsSensor(defaultFilterTid) ? defaultFilterTid : display.defaultFilterType);
    // If nothing was added, the selection stays as it is.
    if (added.isValid()) editor.grid().setSelection(quor::ModelSelection({added.row(), -1}));
}

/// Shows the selected filter in the form.
void ChannelFilterListPanel::showSelected() {
    const quor::ModelSelection& selection = editor.grid().modelSelection();
    // With no row or several rows selected, the filter is null and the form is emptied and
    // disabled.
    const bool isSingle = filters && selection.count() == 1 && filters->isValid({selection.first().row(), 0});
    const quor::RCPtr<SetupItem> filter = isSingle ? filters->rowAt(selection.first()) : nullptr;
    form->Enable(ChannelFilter::typeOf(filter) != nullptr);
    // Setting the same filter again would rebuild the form's properties while the user is editing
    // them.
    if (filter != form->getFilter())
        form->setFilter(filters ? filters->getChain() : InputModifierChain(), filter);
}

ChannelFilterListDialog::ChannelFilterListDialog(wxWindow* parent, const InputModifierChain& chain)
    : Dialog(parent, quor::translate("Input Filter"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "ChannelFilterListDialog"),
      panel(new ChannelFilterListPanel(this, ChannelFilterListPanel::KindsInComboBox)) {
    panel->setChain(chain);
    showInput(chain);
    setContent(qwx::SizerChain::vertical().add(panel, 1, wxEXPAND), {520, 300},
               "ChannelFilterListDialog/geometry3");
    // Suits this dialog because its form stores each change at once, so Undo has something to take
    // back.
    offerSetupKeys(*this);
}

// Builds the whole title anew, so repeated calls don't add up. An input named "Speed" gives "Input
// Filter: Speed" in English, and an empty name leaves the plain title.
void ChannelFilterListDialog::showInput(const InputModifierChain& chain) {
    const quor::String input = ChannelFilter::nameOfFilteredInput(chain);
    const quor::String title = quor::translate("Input Filter");
    SetTitle(input.empty() ? title : title + ": " + input);
}
