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

/// Returns the name that an exported file gives to a nameless message. Setups don't name received messages.
std::string frameName(quor::CanId id);

/// Makes a database with one network: the messages that the display receives on a port, then those that it
/// sends. Protected and secret ones are left out. Throws a quor::Exception for a rate that DBC files can't
/// hold.
std::unique_ptr<sdb::Database> makeCanDatabase(const Setup& setup, ExportCANSelection selection);

/// Returns the database of `makeCanDatabase` as the text of a DBC file.
std::string writeCanAsDbc(const Setup& setup, ExportCANSelection selection);
/// Writes the text of `writeCanAsDbc` to a file, which may exist already. Also throws if the file can't be
/// written.
void exportCanToDbc(const quor::String& path, const Setup& setup, ExportCANSelection selection);
