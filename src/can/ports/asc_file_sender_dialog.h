#pragma once

#include <set>

#include "can/ports/can_asc_file_playback.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class AnimTimer;
class Label;
} // namespace qwx

/// Plays an ASC trace into a CAN port while the dialog is open, and shows the progress and any failure. The
/// dialog isn't modal, and destroys itself when it is closed.
///
/// If the trace has several channels, the user chooses one of them, or all. At first, `ownChannel` is chosen
/// if possible.
class AscFileSenderDialog final : public qwx::Dialog {
  public:
    AscFileSenderDialog(wxWindow* parent, std::unique_ptr<CanAscFileReader> trace, quor::CanPortPtr port,
                        const std::set<uint8_t>& channels, uint8_t ownChannel);
    ~AscFileSenderDialog() override;

  private:
    wxWindow* createChannelChoice(const std::set<uint8_t>& channels, uint8_t ownChannel);
    void showProgress();

    CanAscFilePlayback playback;
    qwx::Label* const lineNumber;
    qwx::Label* const failure;
    uint64_t shownLine = 0;
    quor::String shownFailure;
    const quor::RefCountedGuardedPtr<qwx::AnimTimer> clock;
};

/// Asks the user for a trace and returns its path; empty if the user cancels.
quor::String selectAscFile(wxWindow* parent);
