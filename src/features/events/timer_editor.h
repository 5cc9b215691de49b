/*
 * Declares the form that edits one timer channel. The create functions build it row by row, and
 * controls for values are tied to TimerSettings by member pointers, so one function can serve
 * several fields. The show functions take settings or a kind and bring them to the controls, while
 * the change functions carry edits the other way, as a function to run.
 */
#pragma once

#include <array>
#include <functional>

#include "features/channels/channel_editor_page.h"
#include "features/events/timer_settings.h"
#include "features/events/trigger_selector_ui.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/integer_edit.h"

class ChannelPicker;

namespace qtr {
class UnitSelector;
}
namespace qwx {
class RadioButton;
// Incomplete here, although the create functions return it by value. That is enough to declare
// them, but whoever defines or calls them needs the full type.
class SizerChain;
} // namespace qwx

/// Edits a timer channel: its name and kind, the values of its kind, and its triggers.
class TimerEditor final : public ChannelEditorPage {
  public:
    explicit TimerEditor(wxWindow* parent);

    /// The controls, named like the members of TimerSettings that they show.
    struct Controls {
        qwx::TextEdit* name;
        qwx::RadioButton *performance, *stopwatch, *countDown;
        qwx::UIntEdit *hours, *minutes, *seconds, *milliseconds;
        qwx::DoubleEdit* adjustDelta;
        qwx::Button* quickSetup;
        ChannelPicker *input, *startCondition;
        qtr::UnitSelector* inputUnits;
        qwx::DataBoundComboBox<Comparator>*startComparator, *stopComparator;
        qwx::DoubleEdit *startLimit, *stopLimit;
        qwx::DataBoundComboBox<TimerOperation>* operation;
        qwx::Label* valueUnits;
    };
    // Callers can't replace the pointers, but they can operate the controls behind them.
    const Controls& controls() const { return fields; }
    /// Returns the row for one of `timerEffects`.
    TriggerSelectorUI& triggerRow(EventEffectCode effect);

    // The quick setups, which show a dialog.
    void setUpDistanceTimer();
    void setUpSpeedTimer();

  private:
    qwx::SizerChain createName();
    qwx::SizerChain createKinds();
    qwx::SizerChain createInitialValue();
    qwx::SizerChain createPerformance();
    qwx::SizerChain createStartRow();
    qwx::SizerChain createOperationRow();
    qwx::SizerChain createStopRow();
    qwx::SizerChain createTriggers();
    template <class Value>
    qwx::UIntEdit* createTimeEdit(const char* helpKey, Value TimerSettings::* value);
    // The member pointer picks the field, so `startLimit` and `stopLimit` can share this function.
    qwx::DoubleEdit* createLimit(const char* helpKey, double TimerSettings::* limit);
    qwx::DataBoundComboBox<Comparator>* createComparatorBox(const char* helpKey,
                                                            Comparator TimerSettings::* comparator);
    ChannelPicker* createPicker(const char* helpKey, TimerInput TimerSettings::* input);

    void refresh() override;
    void followSetup() override;
    void offerInputs();
    /// With `keepsTyping`, a field in which the user is typing keeps its text.
    void showValues(const TimerSettings& settings, bool keepsTyping);
    void showInputs(const TimerSettings& settings);
    void showTriggers(TimerKind kind);
    void showSections(TimerKind kind);

    // The parameter list of a lambda picks the overload: with a TimerSettings& it edits the
    // values, without parameters it is any other action.
    void change(const std::function<void(TimerSettings&)>& edit);
    void change(const std::function<void()>& edit);
    void rename(const quor::String& name);
    void showQuickSetupMenu();

    Controls fields{};
    qwx::Label* adjustDeltaLabel = nullptr;
    wxSizer* initialValueSection = nullptr;
    wxSizer* performanceSection = nullptr;
    wxWindow* kindDivider = nullptr;
    wxWindow* triggersDivider = nullptr;
    // Sized by `timerEffects`, so a new effect there adds a row here.
    std::array<TriggerSelectorUI, std::size(timerEffects)> triggerRows;

    // Guarded, so it becomes null instead of dangling when the channel goes.
    quor::GuardedPtr<Channel> filledFrom;
};
