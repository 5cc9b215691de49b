/*
 * Lists parser messages in a sortable grid and opens the source of an activated one. The dialog
 * shares the model with its creator. Activating a row leads to openSource(), which maps it to a
 * message, tries the user's code editor and falls back to a ParserScriptDialog.
 */
#include "widgets/dialogs/parser_messages_dialog.h"

#include "framework/base/translate.h"
#include "framework/services/code_editor_launcher.h"
#include "framework/services/files.h"
#include "widgets/dialogs/parser_script_dialog.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

namespace qwx {

// A null model is replaced by an empty one, so the other code can use it without a check.
ParserMessagesDialog::ParserMessagesDialog(wxWindow* parent, std::shared_ptr<ParserMessageModel> shown,
                                           const quor::String& title)
    : Dialog(parent, title.empty() ? quor::translate("Errors/Warnings") : title,
             wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      messages(shown ? std::move(shown) : std::make_shared<ParserMessageModel>()) {
    using Editor = GenericModelEditor;
    wxSizer* const content = list.create(this, Editor::Header | Editor::Sortable);
    auto& grid = list.grid();
    grid.setSelectionMode(SelectionMode::Rows);
    grid.activated.connect(this, &ParserMessagesDialog::openSource);
    list.setModel(messages.get());
    list.setCellRenderer(quor::RCPtr(new ModelTraitsRenderer(*messages)));
    grid.wrapColumn(ParserMessageTraits::Description);
    // Shares of the width for description, file and line, which add up to 1.
    constexpr double widths[] = {0.65, 0.23, 0.12};
    grid.setColumnFractions(widths);

    setContent(SizerChain::vertical().add(content, 1, wxEXPAND), {680, 320}, "ParserMessagesDialog/geometry",
               {list.stateSetting("ParserMessagesDialog/grid")});
}

void ParserMessagesDialog::openSource(const quor::ModelIndex& shown) {
    // The grid may be sorted, so a row on the screen can differ from the row in the model.
    const auto index = list.grid().model()->mapToModel(shown, messages.get());
    if (!messages->isValid(index)) return;
    const quor::parsers::Location place = messages->rowAt(index).location;
    const quor::String file = place.file;
    if (!quor::pathExists(file)) return;
    runGuarded(this, [&] {
        // Positions count from 1 here, and -1 stands for an unknown one.
        const int line = place.line > 0 ? place.line : -1;
        const int column = place.column > 0 ? place.column : -1;
        if (quor::openInCodeEditor(file, line, column)) return;
        auto& source = ParserScriptDialog::open(file);
        source.goToLine(place.line - 1);
        source.goToColumn(place.column - 1);
    });
}

} // namespace qwx
