#pragma once

#include <memory>

#include "widgets/dialogs/parser_message_model.h"
#include "widgets/frames/dialog.h"
#include "widgets/grid/generic_model_editor.h"

namespace qwx {

/// Lists the messages of a parser. A double click on a message opens its source in the user's code editor, or
/// else in a `ParserScriptDialog`.
class ParserMessagesDialog final : public Dialog {
  public:
    ParserMessagesDialog(wxWindow* parent, std::shared_ptr<ParserMessageModel> messages,
                         const quor::String& title = {});

  private:
    void openSource(const quor::ModelIndex& shown);

    const std::shared_ptr<ParserMessageModel> messages;
    GenericModelEditor list;
};

} // namespace qwx
