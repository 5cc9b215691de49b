#pragma once

#include <memory>
#include <vector>

#include "can/database/former_signals.h"
#include "can/database/signal_database.h"
#include "setup/model/setup_item.h"
#include "sim/packages/diagnostics.h"
#include "sim/packages/package.h"

// The frames that a model and the display exchange on the model's port, and how they meet a setup's channels.
namespace JwModelPackageLocal {

using Databases = std::vector<std::unique_ptr<sdb::Database>>;

/// Reads and checks the files of one direction. Equal files count once; those with problems are left out. All
/// lengths are in bytes, whatever the files tell.
Databases parseDbcList(const std::vector<DbcReference>& references, Diagnostics& diagnostics);
std::vector<const sdb::Message*> framesOf(const Databases& databases);

std::vector<ImportedSignal> signalsOf(const Databases& databases);

/// "frame 'Status' (CAN ID 0x00000100, standard)"
quor::String describeFrame(const sdb::Message& frame);
/// Equal for a channel and the signals that take their values from it.
std::string matchKey(const quor::String& name);

/// Reports all that keeps the frames from becoming a part of the setup. Writes nothing.
void checkFramesAgainstSetup(const Setup& setup, const Databases& receive, const Databases& transmit,
                             Diagnostics& diagnostics);

/// What the display receives on the model's port.
std::vector<quor::RCPtr<SetupItem>> modelSources(const Setup& setup);

// These belong to the caller's undo step.

/// Messages and signals of an earlier build stay, and get what this one tells. Stops for a signal without a
/// channel.
void writeTransmitMessages(Setup& setup, const Databases& transmit, Diagnostics& diagnostics);
/// Removes the messages that a build doesn't have, or whose names its signals need.
void removeModelMessages(Setup& setup, const Databases& receive = {}, const Databases& transmit = {});
/// With their channels.
void removeModelSources(Setup& setup);

} // namespace JwModelPackageLocal
