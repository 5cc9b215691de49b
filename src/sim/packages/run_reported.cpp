/*
 * Collects what an operation reports in a message model and opens a modal dialog on it only if the
 * operation returns false; after a success the messages are dropped.
 */
#include "sim/packages/run_reported.h"

#include "widgets/dialogs/parser_message_model.h"
#include "widgets/dialogs/parser_messages_dialog.h"

bool runReported(wxWindow* window, const quor::String& title,
                 const std::function<bool(quor::parsers::Reporter&)>& operation) {
    const auto messages = std::make_shared<qwx::ParserMessageModel>();
    qwx::ParserMessageReporter reporter(messages);
    if (operation(reporter)) return true;
    qwx::ParserMessagesDialog(window, messages, title).ShowModal();
    return false;
}
