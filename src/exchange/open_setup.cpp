/*
 * Loads a setup in two steps that the user can abort, reading the file and then building the
 * setup, and puts off the release of a former setup. A small file is built at once, a larger one
 * with pauses in which the window can react.
 */
#include "exchange/open_setup.h"

#include "framework/base/message_delegate_server.h"
#include "framework/base/translate.h"
#include "framework/services/work_pauses.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "widgets/dialogs/run_unless_aborted.h"
#include "widgets/dialogs/run_with_pauses.h"

namespace {

struct LettingGo {
    std::shared_ptr<Setup> setup;
    bool isShown = false;

    // The first call moves the setup into a second message. The second call does nothing; the
    // setup is released when that message is destroyed.
    void operator()() { // posted twice, so that the windows are painted before the setup is deleted
        if (!isShown) quor::MessageDelegateServer::instance().post(LettingGo{std::move(setup), true});
    }
};

} // namespace

void letGoLater(std::shared_ptr<Setup> former) {
    quor::MessageDelegateServer::instance().post(LettingGo{std::move(former)});
}

std::shared_ptr<Setup> openSetupWithProgress(wxWindow* window, const quor::String& path) {
    const quor::String title = quor::translate("Open Setup");
    std::optional<ReadSetupFile> file =
        runUnlessAborted(window, title, [path] { return ReadSetupFile(path); });
    if (!file) return nullptr;
    constexpr size_t mostAtOnce = 2'000; // loading so many items takes no noticeable time
    if (file->itemCount() <= mostAtOnce) return ReadSetupFile::open(*std::move(file));
    std::shared_ptr<Setup> setup;
    const bool isDone = runWithPauses(window, title, [&](const WorkPause& pause) {
        const quor::WorkPauses pauses([&] { pause(-1); });
        setup = ReadSetupFile::open(*std::move(file));
    });
    // After an abort, whatever was loaded is dropped.
    return isDone ? setup : nullptr;
}
