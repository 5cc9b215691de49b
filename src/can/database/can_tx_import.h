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

// These functions tell whether a display can send the signal in the format that they name.

bool isDbcTxLayout(const sdb::SignalProperties& signal);
bool isByteAlignedTxLayout(const sdb::SignalProperties& signal);
/// Returns the signal's type in the byte-aligned format; empty if no type has its length.
std::optional<CanTransmitType> byteAlignedEncoding(const sdb::SignalProperties& signal);
/// Returns the signal's first byte; empty if the signal isn't aligned to bytes.
std::optional<uint16_t> byteAlignedPosition(const sdb::SignalProperties& signal);

/// Unticks the signals that the setup's display can't send, and finds channels for the others by name.
void validateTxSignals(ImportDbcModel& model, Setup& setup);

/// Returns the format for imported messages. Empty if the user has to choose it. Throws a quor::Exception if
/// the display can't send messages.
std::optional<CanTransmitFormat> settledTxImportFormat(const Setup& setup);

/// Adds the ticked messages of a model to those that the display sends on a port.
struct CanTxImport {
    const ImportDbcModel& model;
    uint32_t port;
    const UserTask& task;
    CanTransmitFormat format;
    /// Called with the share that is done, from 0 to 1. If it throws, the import ends.
    std::function<void(double)> progress = [](double) {};

    /// Runs the import as one undo step. If this fails, throws a quor::Exception and changes nothing.
    void run() const;
};

/// Writes a signal of a database into one that the display sends. The caller makes the undo step. The channel
/// may be null.
void writeSentSignal(const CanTransmitSignal& sent, const sdb::Signal& signal,
                     const quor::RCPtr<SetupItem>& channel);
