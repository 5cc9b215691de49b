#pragma once

#include <memory>
#include <vector>

#include "framework/base/string_list.h"

class CanPortsManager;
namespace quor::qcap {
class File;
}

/// The names of the scratch files that ports capture into.
inline constexpr const char* scratchCapturePattern = "CAN*.tmp";

/// A port's capture that has been left by a run of the program that crashed or was ended from outside.
struct LeftCapture {
    std::shared_ptr<quor::qcap::File> file;
    quor::String path;
    quor::String port; ///< such as "CAN1"
};

/// Opens these scratch files, and deletes those without records. A file that can't be read at present is kept
/// for the next start.
std::vector<LeftCapture> openLeftCaptures(const quor::StringList& paths);

/// Keeps the files of captures with unsaved records, unless the user wants no questions about them. Call it
/// when the program ends and can't ask the user.
void leaveUnsavedCaptures(const CanPortsManager& ports);
