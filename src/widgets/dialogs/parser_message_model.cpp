/*
 * Turns parser messages into the rows of a table and brings them to the UI thread. The traits
 * describe each column by functions that take a message and return its text, icon or sort key. The
 * reporter appends messages to a shared model, directly or through the message server.
 */
#include "widgets/dialogs/parser_message_model.h"

#include <wx/thread.h>

#include "framework/base/message_delegate_server.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/variant_graphics.h"

namespace qwx {

using quor::parsers::Message;

ParserMessageTraits::ParserMessageTraits() {
    // Columns are added in the order of ColumnId, so an id is also the position of its column.
    auto& description = columns.emplace_back();
    description.text = quor::translate("Description");
    description.columnId = Description;
    description.textGetter = [](const Message& message) -> quor::String {
        return quor::String("%0: %1")
            .arg(quor::String(quor::parsers::codeName(message.code)))
            .arg(quor::String(message.text));
    };
    description.showsIcon = true;
    description.roleGetters[quor::ValueRole::Icon] = [](const Message& message) {
        // Codes below Code::Warning are errors.
        return toVariant(FindThemedPng(message.code < quor::parsers::Code::Warning ? "error" : "warning"));
    };

    auto& file = columns.emplace_back();
    file.text = quor::translate("File");
    file.columnId = File;
    file.textGetter = [](const Message& message) { return quor::fileName(message.location.file); };

    auto& line = columns.emplace_back();
    line.text = quor::translate("Line");
    line.columnId = Line;
    line.textGetter = [](const Message& message) {
        // A message without a line number has an empty cell.
        return message.location.line > 0 ? quor::String(std::to_string(message.location.line))
                                         : quor::String();
    };
    // Sorts by number, as the text "10" would come before "9".
    line.roleGetters[quor::ValueRole::SortKey] = [](const Message& message) {
        return quor::Variant(message.location.line);
    };
}

void ParserMessageReporter::report(const Message& message) {
    if (wxIsMainThread()) return model->append(message);
    // The model and the message are captured by value, as the call may run after report() has
    // returned and the reporter is gone.
    quor::MessageDelegateServer::instance().post([model = model, message] { model->append(message); });
}

} // namespace qwx
