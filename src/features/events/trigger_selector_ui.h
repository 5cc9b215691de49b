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

/// A row that shows the triggers of one effect on a channel, such as the start of a timer. Its link opens the
/// dialog in which triggers are chosen. Its button removes all triggers, except for the display's buttons on
/// single screens. The dialog and the button each make one undo step. Triggers that the display itself
/// defines can't be changed.
///
/// The row is a member of the window that contains it. That window calls `setTarget` after each change of the
/// setup.
class TriggerSelectorUI final : public quor::GuardedObject {
  public:
    TriggerSelectorUI() = default;
    TriggerSelectorUI(const TriggerSelectorUI&) = delete;
    TriggerSelectorUI& operator=(const TriggerSelectorUI&) = delete;
    ~TriggerSelectorUI() override { closeDialog(); }

    /// Makes the controls, and returns the row for the caller's layout. `caption` is the caller's own label
    /// before the row. It is hidden with the row, and used in the title of the dialog. Without a caption,
    /// `name` is used there.
    wxSizer* create(wxWindow* parent, EventEffectCode effect, qwx::Label* caption,
                    const quor::String& name = {});
    EventEffectCode effect() const { return effectCode; }

    /// Sets the only screen on which the effect can be seen, such as that of a menu. The row then shows the
    /// triggers that work on that screen, and its button removes none from other screens.
    void setPage(const quor::RCPtr<SetupItem>& page) { ownPage = page; }

    /// Shows the present triggers of a channel; null for none. Closes the dialog if it belongs to another
    /// channel. Hides the row if there are no triggers and none can be added; only `setRowShown` shows the
    /// row again.
    void setTarget(Channel* channel);
    /// True if there are no triggers that the user could remove.
    bool isUnconfigured() const { return state != State::Configured; }

    /// Shows or hides the row. Hiding also closes the dialog.
    void setRowShown(bool shows);
    bool isRowShown() const { return isShown; }

    /// The open dialog, or null.
    TriggerSelectorDialog* dialog() const;
    /// Closes the dialog, and discards the changes in it.
    void closeDialog();

    // Only valid after `create`.
    qwx::Hyperlink& link() const { return *configureLink; }
    qwx::Button& clearButton() const { return *clear; }
    qwx::Label& summaryLabel() const { return *fixedSummary; }

  private:
    enum class State { Unconfigured, Configured, ReadOnly };

    std::optional<uint16_t> ownScreen() const;
    void takeColours();
    void show(State newState, const quor::String& summary, const quor::String& details);
    /// Shows the controls for the present state. Returns true if one was shown or hidden.
    bool showWindows();
    void onConfigureLink();
    void onClear();

    EventEffectCode effectCode = EventEffectCode::None;
    quor::RCPtr<SetupItem> ownPage; // an item, as the page's number may change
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
