#pragma once

#include "logdata/logger/can_message_groups.h"
#include "setup/store/session.h"

/// The logger's own setup, which tells a reader what a log holds: a copy of a display's setup without all
/// that is only shown, and without the channels that can't be computed from what is logged.
class LogSetupExtractor {
  public:
    /// Of the root of a setup that a RecordTableBuilder has written to, for the same way of logging: its byte
    /// masks decide which sources stay. That setup isn't changed. Throws a quor::Exception.
    LogSetupExtractor(Velmora5::ItemHandle setupRoot, CanLogging canLogging);

    const Velmora5::Session& session() const { return logSetup; }
    /// Replaces the file, or throws a quor::Exception.
    void save(const quor::String& path) const;

  private:
    void extract();
    void mergeCanMessages();

    Velmora5::Session logSetup;
    SetupItemAdaptor root{logSetup.root()};
    SetupItemAdaptor display;
};
