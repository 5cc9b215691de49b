#pragma once

#include "can/database/import_can.h"

class ImportDbcModel;
struct DisplayTypeInfo;

enum class ImportDbcMode {
    Import,
    /// What the port receives is what the file brings afterwards, but for the display's own signals. Nobody
    /// is asked: received channels of the same names go, on all ports, and other channels keep theirs. So do
    /// signals of another port that come in other messages.
    Replace,
    /// The same, but signals stay whose messages the file doesn't have.
    ReplaceMessages
};

/// Imports the signals that are ticked in a model, which outlives it. A port in OBD-II mode leaves that mode.
/// It refuses a protected port, and messages whose cycle times can't be had.
class ImportDbc final : public ImportCan {
  public:
    ImportDbc(const ImportDbcModel& model, uint32_t port, ImportDbcMode mode, const UserTask& task,
              DuplicateResolver resolver = {});

    /// What a port receives in messages that the file doesn't have, but for the display's own signals.
    static std::unordered_set<Item> ofOtherMessages(const ImportDbcModel& model, const Setup& setup,
                                                    uint32_t port);

    /// Why a display would never receive a signal, which is then left out; empty when it would.
    static quor::String refusalOf(const sdb::Signal& signal, const DisplayTypeInfo& display);
    /// The same for one that no frame can hold, whoever sends it.
    static quor::String refusalOfPlace(const sdb::Signal& signal);

  private:
    bool isProtected() const override;
    void importDefinitions() override;

    /// What the port receives, as far as the file has it, selected or not.
    static FormerSignals signalsKnownTo(const ImportDbcModel& model, const Setup& setup, uint32_t port);

    void checkRates();
    bool isWanted(const sdb::Signal& signal) const;
    bool isNeededMultiplexor(const sdb::Signal& signal) const;
    ResolveDuplicateResult replaceDuplicates(const ResolveDuplicateOptions& conflict);
    void keepOtherMessages(const std::unordered_set<Item>& others,
                           const std::vector<FormerSignals::NamedSignal>& signals);
    void removeFormerSignals(const std::vector<Item>& former, const std::unordered_set<Item>& others);
    void tellOfRemovedSignals();
    void tellOfKeptNames();
    void tellOfOtherPorts();

    const ImportDbcModel& model;
    const ImportDbcMode mode;
    std::unordered_set<quor::String> keptNames;
    quor::StringList besideKept; // how signals are called whose names others keep
    quor::StringList lost, unreadable, unselected;
    std::map<int, quor::StringList> takenFromPorts;
};
