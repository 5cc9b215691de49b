#pragma once

#include <array>
#include <cstddef>
#include <map>
#include <memory>
#include <typeindex>
#include <utility>
#include <vector>

#include "framework/models/random_access_model.h"
#include "setup/model/setup_check_algorithm.h"
#include "setup/model/setup_check_item.h"

class Setup;

/// The columns of the list: the severity with its icon, and the message.
class SetupCheckModelTraits : public quor::FieldTraitsColumns<std::unique_ptr<SetupCheckItem>> {
  public:
    SetupCheckModelTraits();
};

/// The list of all faults and repairs in a setup, in the order in which they were found. Messages with the
/// same text and severity are listed once.
class SetupCheckModel : public quor::VectorModel<std::unique_ptr<SetupCheckItem>, SetupCheckModelTraits> {
  public:
    explicit SetupCheckModel(Setup& setup) : setup(setup), concerned(setup) {}

    Setup& getSetup() const { return setup; }

    /// True if the setup is checked when it is opened, and after every change.
    bool isLive() const { return live; }
    void setLive(bool enabled);
    /// True if checks may repair faults. Otherwise they only report them.
    bool mayRepair() const;

    /// Runs a check. Creates it for the first run.
    template <class Check>
    void runCheck() {
        run(algorithm<Check>());
    }
    /// Returns the model's check of this class. Creates it if needed.
    template <class Check>
    Check& algorithm() {
        std::unique_ptr<SetupCheckAlgorithm>& check = algorithms[typeid(Check)];
        if (!check) check = std::make_unique<Check>(*this);
        return static_cast<Check&>(*check);
    }

    // Due items

    /// Notes which items a change concerns. Called by the setup for each change.
    void noteChange(const SetupNodeEvent& event);
    /// Makes the next run of every check look at the whole setup.
    void makeAllDue() { concerned.noteAll(); }
    /// Makes items due if changes since the last call concern them.
    void followChanges();
    /// Lets the next checks look only at items that an edit concerns. Called after the checks of a change.
    void endChecks() { concerned.learnLinks(); }

    // Reports of the running check. They need an open SetupCheckUpdateScope.

    /// Reports a repair or another change.
    SetupCheckItem& addInfo(const quor::String& message, const SetupLocation& location);
    SetupCheckItem& addWarning(const quor::String& message, const SetupLocation& location, bool fixed);
    SetupCheckItem& addError(const quor::String& message, const SetupLocation& location, bool fixed);
    const SetupCheckAlgorithm& currentAlgorithm() const;

    // Reports from code outside of checks. They stay until the list is cleared.

    void addAdhocInfo(const quor::String& message, const SetupLocation& location = {});
    void addAdhocWarning(const quor::String& message, const SetupLocation& location = {});
    void addAdhocError(const quor::String& message, const SetupLocation& location = {});

    /// Called by SetupCheckUpdateScope.
    void beginUpdate(SetupCheckAlgorithm& check);
    void endUpdate(SetupCheckAlgorithm& check);

    /// Returns the number of messages of each severity, indexed by the severity.
    std::array<size_t, 5> countBySeverity() const;

  protected:
    void takeRows(int first, int count) override;

  private:
    friend class SetupCheckAlgorithm;
    using Key = std::pair<SetupCheckSeverity, quor::String>;

    void run(SetupCheckAlgorithm& check);
    SetupCheckItem& report(SetupCheckSeverity severity, const quor::String& message,
                           const SetupLocation& location, bool fixed);
    void removeStaleItems();

    Setup& setup;
    ConcernedItems concerned;
    bool live = false;
    uint64_t reportCount = 0;
    std::map<std::type_index, std::unique_ptr<SetupCheckAlgorithm>> algorithms;
    std::vector<SetupCheckAlgorithm*> openUpdates; // the innermost is the last one
    std::map<Key, SetupCheckItem*> itemsByText;
};

/// Assigns all reports during its lifetime to one check. At the end, removes outdated messages.
class SetupCheckUpdateScope {
  public:
    SetupCheckUpdateScope(SetupCheckModel& model, SetupCheckAlgorithm& check) : model(model), check(check) {
        model.beginUpdate(check);
    }
    SetupCheckUpdateScope(const SetupCheckUpdateScope&) = delete;
    SetupCheckUpdateScope& operator=(const SetupCheckUpdateScope&) = delete;
    ~SetupCheckUpdateScope() { model.endUpdate(check); }

  private:
    SetupCheckModel& model;
    SetupCheckAlgorithm& check;
};
