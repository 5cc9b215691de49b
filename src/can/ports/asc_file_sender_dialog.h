#pragma once

#include <set>

#include "can/ports/can_asc_file_playback.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class AnimTimer;
class Label;
} // namespace qwx

/// Plays a trace into a port for as long as it is open, and shows how far it has come and why it has
/// ended early. It isn't modal, and destroys itself when it is closed.
///
/// Of several channels the user chooses one, or all. At first it is the port's own, if there is such a one.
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

/// Asks the user for a trace. Empty when none is chosen.
quor::String selectAscFile(wxWindow* parent);
