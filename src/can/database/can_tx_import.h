#pragma once

#include <functional>
#include <optional>

#include "can/transmit/can_transmit_msg.h"

class ImportDbcModel;
struct UserTask;

namespace sdb {
struct Signal;
struct SignalProperties;
} // namespace sdb

// Which signals of a database the display can send.

bool isDbcTxLayout(const sdb::SignalProperties& signal);
bool isByteAlignedTxLayout(const sdb::SignalProperties& signal);
/// Nothing for a length that no type has.
std::optional<CanTransmitType> byteAlignedEncoding(const sdb::SignalProperties& signal);
/// Its first byte; nothing when its least significant bit isn't that of a byte.
std::optional<uint16_t> byteAlignedPosition(const sdb::SignalProperties& signal);

/// Unticks the signals that the setup's display can't send. The others get the channels of their names.
void validateTxSignals(ImportDbcModel& model, Setup& setup);

/// The format that imported messages get; nothing when the user has to choose. Throws a quor::Exception for a
/// display that sends none.
std::optional<CanTransmitFormat> settledTxImportFormat(const Setup& setup);

/// Makes new messages that the display sends of what is ticked in a model. Each has a number behind its name,
/// and what the port sends already stays as it is.
struct CanTxImport {
    const ImportDbcModel& model;
    uint32_t port;
    const UserTask& task;
    CanTransmitFormat format;
    /// Is told the share that is done, from 0 to 1. What it throws ends the import.
    std::function<void(double)> progress = [](double) {};

    /// One undo step, named like the task. Throws a quor::Exception, and leaves nothing: for a protected
    /// port, for signals that aren't byte-aligned when the format is, and for faulty names and cycle times.
    void run() const;
};

/// Writes what a database tells of a sent signal, in the caller's undo step. The channel may be null.
void writeSentSignal(const CanTransmitSignal& sent, const sdb::Signal& signal,
                     const quor::RCPtr<SetupItem>& channel);
