/*
 * Builds a window around a playback, which the constructor starts as its last step. The buttons,
 * check boxes and channel choice pass the user's input straight to the playback. In the other
 * direction nothing is pushed: showProgress asks the playback for its line and its problems on
 * each tick of the timer, and touches the labels only if a value has changed.
 */
#include "can/ports/asc_file_sender_dialog.h"

#include <wx/display.h>

#include "can/ports/can_asc_file_reader.h"
#include "can/ports/capture_saving.h"
#include "framework/base/translate.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/anim_timer.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;

namespace {

// Limits width and height separately to the smallest client area of all displays, so the window
// fits on whichever one it is moved to. With areas of 1920x1040 and 1280x984, a size of 1500x1000
// becomes 1280x984.
wxSize clampToDisplays(wxSize size) {
    for (unsigned display = 0; display < wxDisplay::GetCount(); ++display)
        size.DecTo(wxDisplay(display).GetClientArea().GetSize());
    return size;
}

} // namespace

AscFileSenderDialog::AscFileSenderDialog(wxWindow* parent, std::unique_ptr<CanAscFileReader> trace,
                                         quor::CanPortPtr port, const std::set<uint8_t>& channels,
                                         uint8_t ownChannel)
    : Dialog(parent, translate("Send ASC File"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      lineNumber(new qwx::Label(this, "0")),
      failure(new qwx::Label(this)),
      clock(qwx::AnimTimer::instance()) {
    setDestroyWhenEnded(true);
    // Without the escaping, an ampersand in the path would be taken for a mnemonic and disappear
    // from the label. The path must be read here, before the trace is moved into the playback.
    auto* const file =
        new qwx::Label(this, wxControl::EscapeMnemonics(translate("File:") + " " + trace->path()));
    wxWindow* const channel = channels.size() > 1 ? createChannelChoice(channels, ownChannel) : nullptr;
    auto* const restart = new qwx::Button(this, FindThemedPng("refresh"), translate("Restart"));
    auto* const loop = new qwx::CheckBox(this, translate("Loop"));
    auto* const pause = new qwx::CheckBox(this, translate("Pause"));
    restart->clicked.connect(this, [this] { runGuarded(this, [this] { playback.restart(); }); });
    loop->clicked.connect(this, [this](bool isOn) { playback.setLoop(isOn); });
    pause->clicked.connect(this, [this](bool isOn) { playback.setPaused(isOn); });
    clock->tick.connect(this, &AscFileSenderDialog::showProgress);

    lineNumber->SetMinSize({300, wxDefaultCoord}); // also makes room for the title
    auto progress = qwx::SizerChain::horizontal();
    progress.add(new qwx::Label(this, translate("Line:"))).add(lineNumber, 1);
    auto controls = qwx::SizerChain::horizontal();
    controls.add(restart).add(loop, 0, wxALIGN_CENTER_VERTICAL).add(pause, 0, wxALIGN_CENTER_VERTICAL);
    auto content = qwx::SizerChain::vertical();
    content.add(file, 0, wxEXPAND);
    if (channel) {
        auto choice = qwx::SizerChain::horizontal();
        choice.add(new qwx::Label(this, translate("Channel of the trace:")), 0, wxALIGN_CENTER_VERTICAL);
        content.add(choice.add(channel));
    }
    content.add(progress, 0, wxEXPAND).add(failure, 0, wxEXPAND).add(controls);
    failure->setWrapToWidth(true);
    failure->Hide();
    setContent(content, wxDefaultSize);
    // The minimum is reduced first, as a larger one could keep the window from shrinking to the
    // clamped size.
    SetMinSize(clampToDisplays(GetMinSize()));
    SetSize(clampToDisplays(GetSize()));

    // This comes last, when the controls are connected and the channel choice has selected its
    // first value.
    playback.start(std::move(trace), std::move(port));
}

// Defined here because the header only forward-declares AnimTimer, while destroying the clock
// member may need the complete type.
AscFileSenderDialog::~AscFileSenderDialog() = default;

wxWindow* AscFileSenderDialog::createChannelChoice(const std::set<uint8_t>& channels, uint8_t ownChannel) {
    // Channels are unsigned bytes, so a negative value can't collide with one of them.
    constexpr int all = -1;
    auto* const choice = new qwx::DataBoundComboBox<int>(this);
    for (const int channel : channels) choice->appendItem(quor::toString(channel), channel);
    choice->appendItem(translate("All"), all);
    choice->valueChanged.connect(this, [this](int chosen) {
        playback.setChannel(chosen == all ? std::nullopt : std::optional(uint8_t(chosen)));
    });
    // The handler is already connected at this point, so a signal from this first selection
    // reaches the playback. With channels 2 and 5, an ownChannel of 5 selects 5, and an ownChannel
    // of 1 selects 2, the lowest. The set must not be empty; the constructor calls this only for
    // two or more channels.
    choice->selectValue(channels.contains(ownChannel) ? ownChannel : *channels.begin());
    return choice;
}

void AscFileSenderDialog::showProgress() {
    const uint64_t line = playback.currentLine();
    // The exchange stores the new line and returns the old one, so the label is set only when they
    // differ.
    if (std::exchange(shownLine, line) != line) lineNumber->SetLabel(quor::toString(line));
    quor::String reason = playback.failure();
    if (const quor::String leftOut = playback.leftOut(); !leftOut.empty())
        reason = reason.empty() ? leftOut : reason + "\n" + leftOut;
    // Without this check, each tick would repeat the layout below and could undo the user's
    // resizing.
    if (std::exchange(shownFailure, reason) == reason) return;
    failure->SetLabel(wxControl::EscapeMnemonics(reason));
    failure->Show(!reason.empty());
    // The text may need more lines than the window has room for.
    SetMinSize({GetMinWidth(), wxDefaultCoord});
    // The label wraps to its width, so it gets that width here before the needed height is
    // computed.
    Layout();
    const wxSize needed = clampToDisplays(GetSizer()->ComputeFittingWindowSize(this));
    // Only the height grows. The user's width stays, and the window doesn't shrink again when the
    // text becomes shorter.
    if (needed.y > GetSize().y) SetSize({GetSize().x, needed.y});
}

quor::String selectAscFile(wxWindow* parent) {
    qwx::FileDialogOptions dialog{.message = translate("Select ASC File"),
                                  .wildcard = translate("ASC Files (*.asc)|*.asc"),
                                  .style = wxFD_OPEN | wxFD_FILE_MUST_EXIST};
    return askForCaptureFile(parent, dialog) ? dialog.path : quor::String();
}
