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

/// What a port had captured when the program crashed, or was ended.
struct LeftCapture {
    std::shared_ptr<quor::qcap::File> file;
    quor::String path;
    quor::String port; ///< such as "CAN1"
};

/// Reads each of the scratch files through, and deletes those without records. One that the disk doesn't give
/// now waits for the next start.
std::vector<LeftCapture> openLeftCaptures(const quor::StringList& paths);

/// Keeps what isn't saved on the disk, for the end of a program that can't ask.
void leaveUnsavedCaptures(const CanPortsManager& ports);
