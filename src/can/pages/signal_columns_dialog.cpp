/*
 * Edits a copy of a column choice as the rows of a small grid model, so the caller's choice stays
 * as it is. The check box of a row writes to isShown, and the editor's Up and Down buttons reorder
 * the rows. The result is built from the rows in their present order, and the caller reads it
 * after the dialog has ended with OK.
 */
#include "can/pages/signal_columns_dialog.h"

#include <wx/sizer.h>

#include "framework/base/translate.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"

using quor::translate;

SignalColumnsDialog::SignalColumnsDialog(wxWindow* parent, const ColumnChoice& choice,
                                         const std::function<quor::String(int)>& titleOf)
    : Dialog(parent, translate("Signal Columns"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER) {
    auto& columns = model.traits().columns;
    columns.resize(2);
    columns[0].text = translate("Show");
    columns[0].flags = quor::ModelFlag::CheckBox;
    columns[0].bindCheck([](const Entry& entry) { return quor::Variant(entry.isShown); },
                         [](Entry& entry, const quor::Variant& value) {
                             entry.isShown = value.toBool();
                             return true;
                         });
    columns[1].text = translate("Column");
    // The getter keeps its own copy of titleOf, as the parameter ends with the constructor.
    // Whatever titleOf itself refers to must outlive the dialog.
    columns[1].textGetter = [titleOf](const Entry& entry) { return titleOf(entry.id); };
    model.assign(choice.entries);

    using Editor = qwx::GenericModelEditor;
    wxSizer* const list = editor.create(this, Editor::UpButton | Editor::DownButton | Editor::ButtonTexts |
                                                  Editor::Header | Editor::StretchLastColumn);
    editor.setModel(&model);
    editor.grid().setSelectionMode(qwx::SelectionMode::Rows);
    // The width is measured from a sample text, so it follows the font. The second column takes
    // the remaining width.
    editor.grid().setColumnWidth(0, GetTextExtent(L"ShowXX    ").x);

    qwx::Button* const ok = qwx::createOkButton(this);
    qwx::Button* const cancel = qwx::createCancelButton(this);
    quor::AssignHelpId("SignalColumnsDialog/columns", &editor.grid());
    quor::AssignHelpId("SignalColumnsDialog/up", editor.button(Editor::Action::Up));
    quor::AssignHelpId("SignalColumnsDialog/down", editor.button(Editor::Action::Down));
    quor::AssignHelpId("SignalColumnsDialog/ok", ok);
    quor::AssignHelpId("SignalColumnsDialog/cancel", cancel);

    auto content = qwx::SizerChain::vertical();
    content.add(
        new qwx::Label(this, translate("Check columns to show. Use Up and Down to change their order.")));
    content.add(list, 1, wxEXPAND);
    content.add(qwx::SizerChain::horizontal().addSpacer(0, 1).add(ok).add(cancel), 0, wxEXPAND);
    setContent(content, wxSize(460, 520), "SignalColumnsDialog/geometry");
    // Up and Down thus have a row to act on from the start.
    editor.grid().setSelection(quor::ModelSelection(quor::ModelIndex(0, 0)));
    editor.grid().SetFocus();
}

/// Detaches the model from the grid, which is destroyed later.
SignalColumnsDialog::~SignalColumnsDialog() {
    // The model is a member and is gone before the base class deletes the child windows, so the
    // grid would otherwise point to a dead model.
    editor.setModel(nullptr);
}

void SignalColumnsDialog::accept() {
    // Without a shown column the base class isn't called, so the dialog stays open and the user
    // can correct the choice.
    if (result().shownIds().empty())
        showAppMessageBox(translate("Select at least one column."), wxOK, this);
    else
        Dialog::accept();
}
