/*
 * Sorts out the scratch files of captures at both ends of a program run. At the start, each path
 * is opened and either handed out with its port's name or deleted because it holds no records. At
 * the end, captures with unsaved records are told to leave their files behind.
 */
#include "can/ports/left_captures.h"

#include "can/ports/can_ports_manager.h"
#include "can/ports/capture_file.h"
#include "can/ports/clear_capture_setting.h"
#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"

using quor::String;
using quor::qcap::File;

namespace {

/// Opens a capture; null if it has no records.
std::shared_ptr<File> openCapture(const String& path) {
    try {
        const auto file =
            std::make_shared<File>(quor::qcap::FileOptions{quor::qcap::FileOptions::Mode::Read, path});
        // Record numbers needn't begin at 0: with a first record of 5 and a count of 5, nothing is
        // left to show.
        return file->recordCount() > file->firstRecord() ? file : nullptr;
    } catch (const quor::SystemException&) {
        // Null makes the caller delete the file, so a system error, which may pass, must not end
        // as null.
        throw;
    } catch (const quor::Exception&) {
        return nullptr; // its first block never reached the disk
    }
}

} // namespace

std::vector<LeftCapture> openLeftCaptures(const quor::StringList& paths) {
    std::vector<LeftCapture> captures;
    for (const String& path : paths) {
        // Caught for each file, so that one unreadable capture doesn't keep the others from being
        // offered.
        try {
            const String name = quor::fileName(path);
            if (auto file = openCapture(path))
                captures.push_back({std::move(file), path, name.BeforeFirst('-')});
            else
                quor::deleteFile(path);
        } catch (const quor::SystemException& error) {
            quor::logging::Log::writeError("The capture ", path, " can't be offered: ", error.what());
        }
    }
    return captures;
}

void leaveUnsavedCaptures(const CanPortsManager& ports) {
    if (!confirmClearCanCapture()) return;
    for (size_t index = 0; index < ports.portCount(); ++index) {
        const auto capture = ports.captureFile(index);
        if (capture && capture->hasUnsavedRecords()) capture->leave();
    }
}
