#pragma once

#include <cstdint>
#include <memory>

#include "framework/base/rc_object.h"
#include "framework/base/string_list.h"
#include "logdata/logger/record_table.h"
#include "setup/channels/logic_terms.h"

class Setup;
class SetupItem;
class SetupNode;

namespace quor {
class Archive;
}

/// When a display logs: always, while one channel is on, or from a start channel to a stop channel. Choosing
/// one of the three ends the others. What it logs is told by LoggerChannel.
///
/// Each edit is an undo step, or a part of the one that is open. Without a setup, and for a display without a
/// logger, it answers defaults and takes no edits.
class LoggerSetup {
  public:
    using Item = quor::RCPtr<SetupItem>;

    /// The numbers of the logger item's references.
    enum class Trigger : uint16_t { Single = 1, Start = 2, Stop = 3 };

    explicit LoggerSetup(std::shared_ptr<Setup> setup = {}) : setup(std::move(setup)) {}
    void setSetup(std::shared_ptr<Setup> newSetup) { setup = std::move(newSetup); }

    /// The gauge that holds the settings; null while there is none. Only edits make it.
    Item loggerItem() const;
    /// The same, made or given its present type in the caller's step. Null without a logger.
    Item makeLoggerItem() const;

    bool isLogAlways() const;
    /// Removes all triggers, whether it turns on or off.
    void setLogAlways(bool isOn) const;

    /// Whether a full memory is written over, the oldest data first.
    bool isLoopLogging() const;
    void setLoopLogging(bool isOn) const;

    /// A channel's item, or null.
    Item trigger(Trigger which) const;
    std::optional<LostChannel> lostTrigger(Trigger which) const;
    void setTrigger(Trigger which, const Item& channel) const;

    /// What the display would log; nothing without a logger.
    RecordTable recordTable() const;
    /// Whether there is something to log, but nothing ever starts the logger.
    bool lacksStart(const RecordTable& table) const;
    /// Whether something starts it, but nothing has a rate.
    bool lacksChannels(const RecordTable& table) const;
    /// For messages about all this, also while there is no logger item.
    quor::RCPtr<SetupNode> location() const;

    /// Moves all this and the channels' rates, in the archive's current element. Loading is one step, all or
    /// nothing, and keeps what the archive doesn't name. It answers a warning for each text that it can't
    /// take. Throws a quor::Exception without a setup.
    quor::StringList serialize(quor::Archive& archive) const;

  private:
    bool hasLogger() const;
    bool hasTrigger() const { return trigger(Trigger::Single) || trigger(Trigger::Start); }
    void store(quor::Archive& archive) const;
    void loadSettings(quor::Archive& archive, quor::StringList& warnings) const;

    std::shared_ptr<Setup> setup;
};
