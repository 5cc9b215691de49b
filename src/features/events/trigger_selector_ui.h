#pragma once

#include "features/events/event_effects.h"
#include "framework/base/guarded_object.h"

class Channel;
class TriggerSelectorDialog;
class wxSizer;
class wxWindow;

namespace qwx {
class Button;
class Hyperlink;
class Label;
} // namespace qwx

/// A row that tells what triggers one effect on a channel, such as the start of a timer. Its link opens the
/// dialog in which triggers are chosen, and its button removes them, but for buttons that count on single
/// screens; both make undo steps of their own. Triggers that the display itself fixes are only told.
///
/// It is a member of the window that holds the row, which calls `setTarget` whenever the setup has changed.
class TriggerSelectorUI final : public quor::GuardedObject {
  public:
    TriggerSelectorUI() = default;
    TriggerSelectorUI(const TriggerSelectorUI&) = delete;
    TriggerSelectorUI& operator=(const TriggerSelectorUI&) = delete;
    ~TriggerSelectorUI() override { closeDialog(); }

    /// Makes the windows, and answers the row for the caller's layout. The caption is the caller's own label
    /// before the row, which is hidden with it and names the dialog. Without one, the name does that.
    wxSizer* create(wxWindow* parent, EventEffectCode effect, qwx::Label* caption,
                    const quor::String& name = {});
    EventEffectCode effect() const { return effectCode; }

    /// For an effect that is seen on one screen alone, such as those of a menu: the row tells what triggers
    /// it there, and its button removes nothing from other screens.
    void setPage(const quor::RCPtr<SetupItem>& page) { ownPage = page; }

    /// Shows the triggers that a channel has now; null for none. Another channel closes the dialog. Fixed
    /// triggers hide the row when there are none, and only `setRowShown` shows it again.
    void setTarget(Channel* channel);
    /// Whether there is nothing that the user could clear.
    bool isUnconfigured() const { return state != State::Configured; }

    /// Hiding closes the dialog.
    void setRowShown(bool shows);
    bool isRowShown() const { return isShown; }

    /// The open dialog, or null.
    TriggerSelectorDialog* dialog() const;
    /// What was chosen there is dropped.
    void closeDialog();

    // These exist after `create`.
    qwx::Hyperlink& link() const { return *configureLink; }
    qwx::Button& clearButton() const { return *clear; }
    qwx::Label& summaryLabel() const { return *fixedSummary; }

  private:
    enum class State { Unconfigured, Configured, ReadOnly };

    std::optional<uint16_t> ownScreen() const;
    void takeColours();
    void show(State newState, const quor::String& summary, const quor::String& details);
    /// Whether any window has come or gone.
    bool showWindows();
    void onConfigureLink();
    void onClear();

    EventEffectCode effectCode = EventEffectCode::None;
    quor::RCPtr<SetupItem> ownPage; // it may be moved to another number
    quor::String name;
    quor::GuardedPtr<Channel> target;
    quor::GuardedPtr<TriggerSelectorDialog> openDialog;
    State state = State::Unconfigured;
    bool isShown = true;

    qwx::Label* caption = nullptr;
    qwx::Button* clear = nullptr;
    qwx::Hyperlink* configureLink = nullptr;
    qwx::Label* fixedSummary = nullptr;
};
