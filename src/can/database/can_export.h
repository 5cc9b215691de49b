#pragma once

#include <cstdint>
#include <memory>

#include "can/database/signal_database.h"
#include "framework/base/can_id.h"
#include "framework/base/string.h"

class Setup;

struct ExportCANSelection {
    enum class Direction { All, Receive, Transmit };

    uint32_t port = 0;
    Direction direction = Direction::All;
};

/// What a file calls a message that the display receives, which has no name in a setup.
std::string frameName(quor::CanId id);

/// One network with what the display receives on a port, and then what it sends there. What is protected or
/// secret is left out. Throws a quor::Exception for a rate that DBC files can't hold.
std::unique_ptr<sdb::Database> makeCanDatabase(const Setup& setup, ExportCANSelection selection);

/// The same as the text of a DBC file.
std::string writeCanAsDbc(const Setup& setup, ExportCANSelection selection);
/// Replaces a file by that. Also throws when that can't be done.
void exportCanToDbc(const quor::String& path, const Setup& setup, ExportCANSelection selection);
