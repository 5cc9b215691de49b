#pragma once

#include <memory>
#include <vector>

#include "can/database/former_signals.h"
#include "can/database/signal_database.h"
#include "setup/model/setup_item.h"
#include "sim/packages/diagnostics.h"
#include "sim/packages/package.h"

// Functions for the frames that a model and the display exchange on the model's port, and for the channels
// that belong to them.
namespace JwModelPackageLocal {

using Databases = std::vector<std::unique_ptr<sdb::Database>>;

/// Reads and checks the DBC files of one direction, and leaves out files with problems. In the result, the
/// lengths of all frames are in bytes.
Databases parseDbcList(const std::vector<DbcReference>& references, Diagnostics& diagnostics);
std::vector<const sdb::Message*> framesOf(const Databases& databases);

std::vector<ImportedSignal> signalsOf(const Databases& databases);

/// Returns a text such as "frame 'Status' (CAN ID 0x00000100, standard)".
quor::String describeFrame(const sdb::Message& frame);
/// Returns a key for a name. A sent signal takes its value from the channel whose name has the same key.
std::string matchKey(const quor::String& name);

/// Reports all reasons why the frames can't be added to the setup. Doesn't change the setup.
void checkFramesAgainstSetup(const Setup& setup, const Databases& receive, const Databases& transmit,
                             Diagnostics& diagnostics);

/// Returns the sources that the display receives on the model's port.
std::vector<quor::RCPtr<SetupItem>> modelSources(const Setup& setup);

// The caller of these functions makes the undo step.

/// Writes or updates the messages that the display sends to the model. Throws ValidationStopped if there is
/// no channel for a signal.
void writeTransmitMessages(Setup& setup, const Databases& transmit, Diagnostics& diagnostics);
/// Removes the messages that the new build doesn't have, and messages with the names of received signals.
void removeModelMessages(Setup& setup, const Databases& receive = {}, const Databases& transmit = {});
/// Removes the sources on the model's port, and their channels.
void removeModelSources(Setup& setup);

} // namespace JwModelPackageLocal
