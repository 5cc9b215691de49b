#pragma once

#include <vector>

#include "can/database/signal_database.h"
#include "framework/base/can_id.h"
#include "setup/model/setup_item.h"

/// A file's signal that a port is to receive.
struct ImportedSignal {
    const sdb::Signal* signal = nullptr;
    quor::CanId id;
    quor::String name;               ///< the name for a new channel
    quor::String identity;           ///< its name in the file: see `identityOf`
    quor::RCPtr<SetupItem> source{}; ///< the port's existing source for it; null if there is none
};

/// Returns the name that a signal has in its file: "Message.Signal", or only "Signal" if the message is
/// secret. A later import finds the source by this name, even if the user has renamed the channel. Empty for
/// received messages that this program has exported, as their signals have the names of channels.
quor::String identityOf(const sdb::Signal& signal, bool isSecret);
void writeIdentity(SetupItem& source, const quor::String& identity);

/// Finds the port's source for each signal: by the identity, else by the signal's or the channel's name.
void findSources(std::vector<ImportedSignal>& signals, const Setup& setup, uint32_t port);
