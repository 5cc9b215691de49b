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

/// The channels that a setup can log, with their rates. A channel that has a rate, but isn't recorded, is
/// shown as not logged. Each edit is one undo step. Call `read` after an edit.
class LoggerChannelModel final : public quor::VectorModel<LoggerChannel, LoggerChannelModelTraits> {
  public:
    LoggerChannelModel();

    /// Reads the rows again, and returns the selection for the new rows. `setup` may be null.
    quor::ModelSelection read(Setup* setup, const RecordTable& table,
                              const quor::ModelSelection& selection = {});

    bool hasLoggedRows() const;

    void setRates(std::span<const int> rowNumbers, uint8_t code) const;
    /// Ends the logging of the selected channels, but doesn't remove the channels.
    bool eraseSelection(const quor::ModelSelection& selection) override;
    /// Removes all rates, even those of inputs that no row reads.
    void clearRates() const;
    /// These set the rates that are in the file. `load` removes all other rates, `merge` keeps them.
    void load(const LoggerSetupFile& file) const;
    void merge(const LoggerSetupFile& file) const;

  private:
    /// Runs `change` as one undo step. Does nothing if there are no channels.
    void edit(const quor::String& stepName, const std::function<void(Setup&)>& change) const;

    std::unordered_set<const Channel*> unrecorded;
};
