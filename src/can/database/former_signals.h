#pragma once

#include <vector>

#include "can/database/signal_database.h"
#include "framework/base/can_id.h"
#include "setup/model/setup_item.h"

/// A signal that a port is to receive.
struct ImportedSignal {
    const sdb::Signal* signal = nullptr;
    quor::CanId id;
    quor::String name;               ///< of its channel, unless the port has one of it
    quor::String identity;           ///< what its file calls it: see `identityOf`
    quor::RCPtr<SetupItem> source{}; ///< that the port has of it
};

/// "Message.Signal", which a source keeps as its VID_IDENTIFIER: users rename channels, and several messages
/// may have signals of one name. Without the message when that is secret. Empty in a file that this program
/// has exported, which has the names of channels.
quor::String identityOf(const sdb::Signal& signal, bool isSecret);
void writeIdentity(SetupItem& source, const quor::String& identity);

/// Finds the source of each signal among those of a port: by its identity, by what the file calls it if both
/// have that once, or else by the name of the channel.
void findSources(std::vector<ImportedSignal>& signals, const Setup& setup, uint32_t port);
