#pragma once

#include "logdata/logger/can_message_groups.h"
#include "setup/store/session.h"

/// Makes the logger's own setup, which is needed to read a log. It is a copy of a display's setup, without
/// everything that is only displayed.
class LogSetupExtractor {
  public:
    /// `setupRoot` is the root of a setup that a RecordTableBuilder has prepared with the same `canLogging`.
    /// The setup isn't changed. Throws a quor::Exception.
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
