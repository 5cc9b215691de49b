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

/// The columns of the list: severity, with its icon, and message.
class SetupCheckModelTraits : public quor::FieldTraitsColumns<std::unique_ptr<SetupCheckItem>> {
  public:
    SetupCheckModelTraits();
};

/// All that is known to be wrong in a setup, and what was mended, in the order in which it was found. The
/// same text is listed once for each severity.
class SetupCheckModel : public quor::VectorModel<std::unique_ptr<SetupCheckItem>, SetupCheckModelTraits> {
  public:
    explicit SetupCheckModel(Setup& setup) : setup(setup), concerned(setup) {}

    Setup& getSetup() const { return setup; }

    /// Whether the setup is checked when it is opened and after every change. Not at first.
    bool isLive() const { return live; }
    void setLive(bool enabled);
    /// Whether checks may write now: never to what undo and redo bring back, nor to a setup that can't be
    /// edited. They still tell what they find.
    bool mayRepair() const;

    /// Makes the check when it runs for the first time.
    template <class Check>
    void runCheck() {
        run(algorithm<Check>());
    }
    /// The model's one check of a class.
    template <class Check>
    Check& algorithm() {
        std::unique_ptr<SetupCheckAlgorithm>& check = algorithms[typeid(Check)];
        if (!check) check = std::make_unique<Check>(*this);
        return static_cast<Check&>(*check);
    }

    // What is due to be checked

    /// The setup tells of each change.
    void noteChange(const SetupNodeEvent& event);
    /// Has the next run of every check look at the whole setup.
    void makeAllDue() { concerned.noteAll(); }
    /// Makes due for every check what has changed since the last call.
    void followChanges();
    /// The setup has been checked after a change: from now on, an edit makes only due what it concerns.
    void endChecks() { concerned.learnLinks(); }

    // Reports of the check whose update scope is open. They throw quor::InternalException without one.

    /// Something was mended or changed.
    SetupCheckItem& addInfo(const quor::String& message, const SetupLocation& location);
    SetupCheckItem& addWarning(const quor::String& message, const SetupLocation& location, bool fixed);
    SetupCheckItem& addError(const quor::String& message, const SetupLocation& location, bool fixed);
    const SetupCheckAlgorithm& currentAlgorithm() const;

    // Reports of anybody else. They stay until the list is cleared.

    void addAdhocInfo(const quor::String& message, const SetupLocation& location = {});
    void addAdhocWarning(const quor::String& message, const SetupLocation& location = {});
    void addAdhocError(const quor::String& message, const SetupLocation& location = {});

    /// See SetupCheckUpdateScope.
    void beginUpdate(SetupCheckAlgorithm& check);
    void endUpdate(SetupCheckAlgorithm& check);

    /// How many messages there are of each severity, by its number.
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
    std::vector<SetupCheckAlgorithm*> openUpdates; // the innermost last
    std::map<Key, SetupCheckItem*> itemsByText;
};

/// Everything that is reported while it lives comes from one check. What that check reported earlier but
/// doesn't report now leaves the list when the outermost scope ends.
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
