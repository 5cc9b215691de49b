#include "widgets/dialogs/write_file_with_progress.h"

#include "framework/base/translate.h"
#include "framework/serial/streams/replacing_file_stream.h"
#include "widgets/dialogs/run_with_progress.h"

bool writeFileWithProgress(wxWindow* window, const quor::String& path, std::string_view bytes,
                           platform::Links links) {
    return runWithProgress(window, quor::translate("Saving"), [&](quor::WorkProgress& progress) {
        quor::ReplacingFileStream file(path, links);
        file.write(bytes.data(), std::ssize(bytes));
        progress.throwIfCancelled();
        file.commit();
    });
}
