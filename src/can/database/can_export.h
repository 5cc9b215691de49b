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

/// Returns the name that an exported file gives to a nameless message.
std::string frameName(quor::CanId id);

/// Makes a database of the messages that the display receives and sends on a port, except protected and
/// secret ones. Throws a quor::Exception for a rate that DBC files can't hold.
std::unique_ptr<sdb::Database> makeCanDatabase(const Setup& setup, ExportCANSelection selection);

/// Returns the database of `makeCanDatabase` as the text of a DBC file.
std::string writeCanAsDbc(const Setup& setup, ExportCANSelection selection);
/// Writes the text of `writeCanAsDbc` to a file. Also throws if the file can't be written.
void exportCanToDbc(const quor::String& path, const Setup& setup, ExportCANSelection selection);
