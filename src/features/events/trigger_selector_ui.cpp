/*
 * Keeps one row in step with the triggers of an effect on a channel, and opens the dialog that
 * edits them. `create` has to come first, because `setTarget` and `setRowShown` use the controls
 * without checking them. `setTarget` reduces the channel to a state and two texts, `show` puts the
 * texts into the controls, and `showWindows` derives what is visible from the state and `isShown`.
 * The row holds its dialog through a guarded pointer, as the dialog deletes itself.
 */
#include "features/events/trigger_selector_ui.h"

#include <algorithm>

#include "features/events/trigger_selector_dialog.h"
#include "features/events/trigger_summary.h"
#include "framework/base/translate.h"
#include "setup/channels/unified_channel.h"
#include "setup/model/setup.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/theme.h"
#include "widgets/inputs/hyperlink.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;

namespace {

/// The greatest width that a summary demands, so that long summaries don't widen the page.
constexpr int widestLinkDemand = 240;

// Moves each part 30 % of the way to white: 0 becomes 76, 100 becomes 146, and 255 stays 255. The
// sum can't exceed 255, so the cast loses nothing.
wxColour hoverColourOf(const wxColour& link) {
    const auto lighter = [](int part) { return uint8_t(part + (255 - part) * 3 / 10); };
    return {lighter(link.Red()), lighter(link.Green()), lighter(link.Blue())};
}

// Such channels get a read-only summary in `setTarget` instead of the link and the cross.
bool hasFixedTriggers(const Channel& channel) {
    return channel.item()->isPredefined() && !channel.getSetup().getDisplayType().hasPerScreenTimerTriggers;
}

} // namespace

wxSizer* TriggerSelectorUI::create(wxWindow* parent, EventEffectCode effect, qwx::Label* rowCaption,
                                   const String& rowName) {
    effectCode = effect;
    caption = rowCaption;
    name = rowName;
    clear = new qwx::Button(parent, FindThemedPng("cross"), {}, wxBORDER_NONE);
    configureLink = new qwx::Hyperlink(parent, translate("configure..."));
    fixedSummary = new qwx::Label(parent);
    fixedSummary->SetFont(fixedSummary->GetFont().Italic());
    clear->SetCursor(wxCursor(wxCURSOR_HAND));
    takeColours();
    // At first only the link is visible, since the state is `Unconfigured` and the summary label
    // is still empty.
    showWindows();

    qwx::systemColoursChanged().connect(this, &TriggerSelectorUI::takeColours);
    configureLink->clicked.connect(this, &TriggerSelectorUI::onConfigureLink);
    clear->clicked.connect(this, &TriggerSelectorUI::onClear);
    // The link is as high as the button, so that rows don't move when the button is shown or hidden.
    const int margin = std::max(0, clear->GetBestSize().y - configureLink->GetBestSize().y + 1) / 2;
    // With a button 24 high and a link 17 high, the margin is (24 - 17 + 1) / 2 = 4 on both sides.
    // The + 1 rounds an odd difference up, so the link never ends up lower than the button. A link
    // that is higher than the button gets no margin.
    return qwx::SizerChain::horizontal()
        .add(clear, 0, wxALIGN_CENTRE_VERTICAL)
        .add(configureLink, 1, wxALIGN_CENTRE_VERTICAL | wxTOP | wxBOTTOM, margin)
        .add(fixedSummary, 0, wxALIGN_CENTRE_VERTICAL)
        .build();
}

// Without an own page, nothing is returned and the triggers of all screens count. If the page's
// item is no longer valid, only triggers for all screens are left to show.
std::optional<uint16_t> TriggerSelectorUI::ownScreen() const {
    if (!ownPage) return std::nullopt;
    return ownPage->isValid() ? ownPage->getValueOr<uint16_t>(VID_IDNUM, 0) : PAGE_ALL_SCREENS;
}

// The visited colour equals the normal one, so that a click doesn't change the look of the link.
void TriggerSelectorUI::takeColours() {
    const wxColour colour = configureLink->GetNormalColour();
    configureLink->SetVisitedColour(colour);
    configureLink->SetHoverColour(hoverColourOf(colour));
    fixedSummary->SetForegroundColour(colour);
}

void TriggerSelectorUI::setTarget(Channel* channel) {
    // Channels of the display's own functions, such as the menu, have no unified channel.
    if (channel && channel->unifiedChannel()) channel = channel->unifiedChannel();
    if (channel && !channel->item()->isValid()) channel = nullptr;
    // The same channel is passed again after each change of the setup. Its dialog then stays open
    // and is reloaded at the end.
    if (!channel || target != channel) closeDialog();
    target = channel;
    if (!channel) return show(State::Unconfigured, {}, {});

    const TriggerSummary triggers(channel->item(), effectCode, ownScreen());
    const String summary = triggers.summaryText();
    if (hasFixedTriggers(*channel)) {
        if (summary.empty()) setRowShown(false);
        show(State::ReadOnly, summary, {});
    } else {
        // The cross depends on what can be removed, not on the summary. A row may therefore show
        // triggers in its link and still have no cross.
        const bool canClear = !clearableTriggers(channel->item(), effectCode, ownScreen()).empty();
        show(canClear ? State::Configured : State::Unconfigured, summary, triggers.detailsText());
    }
    if (dialog()) dialog()->reload();
}

void TriggerSelectorUI::show(State newState, const String& summary, const String& details) {
    state = newState;
    const String linkText = state == State::ReadOnly || summary.empty() ? translate("configure...") : summary;
    const String labelText = state == State::ReadOnly ? summary : String();
    const bool hasNewText =
        linkText != configureLink->GetLabel() || labelText != fixedSummary->GetLabelText();
    // Unchanged texts are skipped, because otherwise every change of the setup would lay out the
    // page again.
    if (hasNewText) {
        configureLink->SetLabel(linkText);
        configureLink->SetMinSize(wxDefaultSize); // as the minimum size affects the best size
        const int width = configureLink->GetBestSize().x;
        // A summary that needs a width of 400 demands only 240, while one that needs 90 demands
        // 90. The sizer can still give the link more room.
        configureLink->SetMinSize({std::min(width, configureLink->FromDIP(widestLinkDemand)), -1});
        configureLink->Refresh();
        fixedSummary->SetLabelText(labelText);
    }
    if (details.empty()) {
        configureLink->UnsetToolTip();
    } else if (details != configureLink->GetToolTipText()) {
        configureLink->SetToolTip(details);
    }
    // `showWindows` stands first because it has to run in any case. In the other order, a new text
    // would skip it.
    if (showWindows() || hasNewText) configureLink->GetParent()->Layout();
}

bool TriggerSelectorUI::showWindows() {
    // `Show` returns true only if the visibility changes. The results are joined with `|=` and not
    // `||`, so that each control is updated even after an earlier one has changed.
    bool hasChanged = clear->Show(isShown && state == State::Configured);
    hasChanged |= configureLink->Show(isShown && state != State::ReadOnly);
    hasChanged |= fixedSummary->Show(isShown && !fixedSummary->GetLabel().empty());
    return hasChanged;
}

void TriggerSelectorUI::setRowShown(bool shows) {
    isShown = shows;
    if (!shows) closeDialog();
    const bool hasCaptionChanged = caption && caption->Show(shows);
    if (showWindows() || hasCaptionChanged) configureLink->GetParent()->Layout();
}

// A dialog that has ended but isn't deleted yet counts as closed.
TriggerSelectorDialog* TriggerSelectorUI::dialog() const {
    return openDialog && !openDialog->hasEnded() ? openDialog.get() : nullptr;
}

void TriggerSelectorUI::closeDialog() {
    if (dialog()) dialog()->cancel();
    openDialog.reset();
}

void TriggerSelectorUI::onConfigureLink() {
    // A click while a dialog is open replaces that dialog and discards its edits.
    closeDialog();
    if (!target) return;
    wxWindow* const parent = caption ? caption->GetParent() : configureLink->GetParent();
    runGuarded(parent, [&] {
        // The dialog begins with a screen that has triggers, if there is one.
        const std::vector<uint16_t> screens =
            TriggerSummary(target->item(), effectCode, ownScreen()).screens();
        // A row without an own page prefers the page for all screens. If `screens` is {4, 7}, that
        // page has no triggers and the dialog begins with screen 4.
        const uint16_t first = ownScreen().value_or(PAGE_ALL_SCREENS);
        const bool isElsewhere = !screens.empty() && !std::ranges::count(screens, first);
        openDialog =
            new TriggerSelectorDialog(parent, *target, effectCode, isElsewhere ? screens.front() : first);
        const String shown = caption ? String(caption->GetLabelText()) : name;
        if (shown != translate("Select")) // the default title says that already
            openDialog->SetTitle(translate("Select %0 Trigger").arg(shown).text());
        openDialog->Show();
    });
}

void TriggerSelectorUI::onClear() {
    if (!target) return;
    runGuarded(configureLink->GetParent(), [this] {
        // Makes the same query as `setTarget`, so the cross removes what caused it to appear. The
        // row itself changes with the next `setTarget`.
        removeTriggers(target->getSetup(), clearableTriggers(target->item(), effectCode, ownScreen()));
    });
}
