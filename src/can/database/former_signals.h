#pragma once

#include <vector>

#include "can/database/signal_database.h"
#include "framework/base/can_id.h"
#include "setup/model/setup_item.h"

/// A file's signal that a port is to receive.
struct ImportedSignal {
    const sdb::Signal* signal = nullptr;
    quor::CanId id;
    quor::String name;                  ///< the name for a new channel
    quor::String identity;              ///< its name in the file: see `identityOf`
    quor::RCPtr<SetupItem> source{};    ///< the port's existing source for it; null if there is none
    quor::RCPtr<SetupItem> elsewhere{}; ///< else the source of another port that receives this signal
};

/// Returns the name that a signal has in its file: "Message.Signal", or only "Signal" if the message is
/// secret. A later import finds the source by this name, even if the user has renamed the channel. Empty for
/// received messages that this program has exported, as their signals have the names of channels.
quor::String identityOf(const sdb::Signal& signal, bool isSecret);
/// Returns the name for an OBD-II parameter. It is the same for all control units.
quor::String identityOfParameter(const quor::String& name);
/// Returns an identity without the message's name.
quor::String signalOf(const quor::String& identity);
void writeIdentity(SetupItem& source, const quor::String& identity);

// If several signals have the same name, the channels of all but the first get a number: "Speed (1)".

quor::String numberedName(const quor::String& name, unsigned number);
/// Returns "Speed" for "Speed (1)".
quor::String withoutNumber(const quor::String& name);
/// True if something waits for a channel with this name and a number: then there were several signals.
bool hadSeveral(const Setup& setup, const quor::String& name);

/// Finds the existing source for each signal of a file. A channel keeps the signal of its name in the same
/// message:
/// - The message is the one of the same name. Renamed messages are found by their CAN IDs, unless these have
///   changed, too.
/// - A signal whose name the port and the file each have once may have moved. Between a message that has gone
///   and a new one, only a channel moves that still has the signal's name.
///
/// All other signals are new ones.
void findSources(std::vector<ImportedSignal>& signals, const Setup& setup, uint32_t port);
/// Finds the sources of other ports that receive the remaining signals, in the same way.
void findSourcesElsewhere(std::vector<ImportedSignal>& signals, const Setup& setup, uint32_t port);
/// Returns those sources of the port that the file no longer has, and whose bits belong to selected signals
/// now.
std::vector<quor::RCPtr<SetupItem>> findMisleadingSources(const std::vector<ImportedSignal>& signals,
                                                          const Setup& setup, uint32_t port);
