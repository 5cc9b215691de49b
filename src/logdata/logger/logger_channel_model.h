#pragma once

#include <span>
#include <unordered_set>

#include "framework/models/random_access_model.h"
#include "logdata/logger/logger_channel.h"

class LoggerSetupFile;

class LoggerChannelModelTraits : public quor::FieldTraitsColumns<LoggerChannel> {
  public:
    enum ColumnNumber { NameColumn, RateColumn };

    LoggerChannelModelTraits();
};

/// The channels that a setup can log, with their rates. One that has a rate, but no place in the log, says
/// so. The rate of a row that is selected alone shows that it has a menu. Each edit is one undo step; the
/// rows show it once they are read again.
class LoggerChannelModel final : public quor::VectorModel<LoggerChannel, LoggerChannelModelTraits> {
  public:
    LoggerChannelModel();

    /// Reads the rows again; none for null. Answers a selection of the former rows as it is among the new.
    quor::ModelSelection read(Setup* setup, const RecordTable& table,
                              const quor::ModelSelection& selection = {});

    bool hasLoggedRows() const;

    void setRates(std::span<const int> rowNumbers, uint8_t code) const;
    /// Leaves the channels, which are logged no longer.
    bool eraseSelection(const quor::ModelSelection& selection) override;
    /// Also of inputs that no row reads any more, such as that of a channel which got a filter.
    void clearRates() const;
    /// Loading clears all other rates, merging keeps them.
    void load(const LoggerSetupFile& file) const;
    void merge(const LoggerSetupFile& file) const;

  private:
    /// Nothing is run without a channel.
    void edit(const quor::String& stepName, const std::function<void(Setup&)>& change) const;

    std::unordered_set<const Channel*> unrecorded;
};
