#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <limits>

/// What can be under way in a setup, also several times and inside one another.
enum class SetupActivity : uint8_t {
    Loading,
    Changing,   ///< a bracket is open, which holds back the events
    Telling,    ///< listeners hear of events: what they change belongs to the step that is open
    Unrecorded, ///< changes are made that can't be undone
    Replaying,  ///< the events are of what undo, redo or a cancelled step has brought back
    Checking    ///< what an edit broke is mended
};

/// All that is under way in a setup. An edit runs through its activities in this order: the outermost bracket
/// ends with rounds of telling, since listeners may change more, and then the setup is checked, in brackets
/// of their own.
class EditState {
  public:
    /// Lasts as long as it lives.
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
    /// Whether a change may open an undo step of its own.
    bool allowsSteps() const {
        return !has(SetupActivity::Loading) && !has(SetupActivity::Telling) &&
               !has(SetupActivity::Unrecorded);
    }

    /// Both answer whether it is the outermost one. Each beginning needs its end.
    bool begin(SetupActivity activity) { return depths[size_t(activity)]++ == 0; }
    bool end(SetupActivity activity) { return --depths[size_t(activity)] == 0; }

  private:
    std::array<uint32_t, std::numeric_limits<uint8_t>::max() + 1> depths{}; // for any activity
};
