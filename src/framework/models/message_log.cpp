#include "framework/models/message_log.h"

#include <wx/thread.h>

#include "framework/base/message_delegate_server.h"
#include "framework/base/translate.h"

namespace {

void listMessage(const AppLogMessage& message) {
    messageList().append(message);
    messageList().messageAdded.emit(message);
}

} // namespace

AppLogMessageTraits::AppLogMessageTraits() {
    const auto add = [this](const char* header, Column::TextFunction text) {
        Column& column = columns.emplace_back();
        column.text = quor::translate(header);
        column.textGetter = std::move(text);
    };
    add("Time", [](const AppLogMessage& row) { return quor::formatDateTime(row.time); });
    add("Type", [](const AppLogMessage& row) { return quor::String(quor::logging::levelWord(row.level)); });
    add("Message", [](const AppLogMessage& row) { return row.message; });
}

AppLogMessageList& messageList() {
    static AppLogMessageList list;
    return list;
}

void appLog(const AppLogMessage& message) {
    quor::logging::Log::write(message.level, message.message);
    if (wxIsMainThread())
        listMessage(message);
    else
        quor::MessageDelegateServer::instance().post([message] { listMessage(message); });
}

void appLogError(const quor::String& text) {
    appLog({quor::logging::Level::Error, text});
}

void appLogWarning(const quor::String& text) {
    appLog({quor::logging::Level::Warning, text});
}
