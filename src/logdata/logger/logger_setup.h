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

/// Determines when a display logs: always, while one channel is on, or from a start channel to a stop
/// channel. Choosing one of these ways clears the others.
///
/// Each edit is an undo step. Without a logger, getters return defaults and edits do nothing.
class LoggerSetup {
  public:
    using Item = quor::RCPtr<SetupItem>;

    /// The numbers of the logger item's references.
    enum class Trigger : uint16_t { Single = 1, Start = 2, Stop = 3 };

    explicit LoggerSetup(std::shared_ptr<Setup> setup = {}) : setup(std::move(setup)) {}
    void setSetup(std::shared_ptr<Setup> newSetup) { setup = std::move(newSetup); }

    /// Returns the gauge that contains these settings; null until an edit has made it.
    Item loggerItem() const;
    /// Returns the gauge of `loggerItem`. Makes a missing gauge as part of the caller's undo step. Null if
    /// the display has no logger.
    Item makeLoggerItem() const;

    bool isLogAlways() const;
    /// Removes all triggers, even if `isOn` is false.
    void setLogAlways(bool isOn) const;

    /// True if new data replaces the oldest when the memory is full.
    bool isLoopLogging() const;
    void setLoopLogging(bool isOn) const;

    /// Returns the item of the trigger's channel; null if there is none.
    Item trigger(Trigger which) const;
    std::optional<LostChannel> lostTrigger(Trigger which) const;
    void setTrigger(Trigger which, const Item& channel) const;

    /// Returns what the display would log; empty without a logger.
    RecordTable recordTable() const;
    /// True if there is something to log, but nothing starts the logger.
    bool lacksStart(const RecordTable& table) const;
    /// True if something starts the logger, but no channel has a rate.
    bool lacksChannels(const RecordTable& table) const;
    /// Returns the node for messages about the logger.
    quor::RCPtr<SetupNode> location() const;

    /// Loads or stores these settings and the log rates of all channels, in the archive's current element.
    /// Loading is one undo step, and changes only what the archive contains. If it fails, nothing has
    /// changed. Returns warnings about entries that can't be used. Throws a quor::Exception without a setup.
    quor::StringList serialize(quor::Archive& archive) const;

  private:
    bool hasLogger() const;
    bool hasTrigger() const { return trigger(Trigger::Single) || trigger(Trigger::Start); }
    void store(quor::Archive& archive) const;
    void loadSettings(quor::Archive& archive, quor::StringList& warnings) const;

    std::shared_ptr<Setup> setup;
};
