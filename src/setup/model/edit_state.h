#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <limits>

/// The activities that can be in progress in a setup. They can be nested.
enum class SetupActivity : uint8_t {
    Loading,
    Changing,   ///< `beginInsert` was called: events are held back until the matching `endInsert`
    Telling,    ///< events are delivered to listeners
    Unrecorded, ///< changes are made that can't be undone
    Replaying,  ///< the events come from undo, redo or a cancelled step
    Checking    ///< the setup is checked and repaired after an edit
};

/// Counts the activities that are in progress in a setup.
class EditState {
  public:
    /// Marks an activity as in progress during the lifetime of this object.
    class Scope {
      public:
        Scope(EditState& state, SetupActivity activity) : state(state), activity(activity) {
            state.begin(activity);
        }
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;
        ~Scope() { state.end(activity); }

      private:
        EditState& state;
        const SetupActivity activity;
    };

    uint32_t depth(SetupActivity activity) const { return depths[size_t(activity)]; }
    bool has(SetupActivity activity) const { return depth(activity) > 0; }
    /// True if a change may open an undo step.
    bool allowsSteps() const {
        return !has(SetupActivity::Loading) && !has(SetupActivity::Telling) &&
               !has(SetupActivity::Unrecorded);
    }

    /// `begin` and `end` return true if the outermost activity of this kind begins or ends.
    bool begin(SetupActivity activity) { return depths[size_t(activity)]++ == 0; }
    bool end(SetupActivity activity) { return --depths[size_t(activity)] == 0; }

  private:
    std::array<uint32_t, std::numeric_limits<uint8_t>::max() + 1> depths{}; // has room for any activity
};
