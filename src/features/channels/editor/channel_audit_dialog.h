#pragma once

#include "setup/channels/channel.h"
#include "widgets/frames/dialog.h"

class ChannelAuditGraph;

namespace qwx {
class CheckBox;
class ZoomControls;
} // namespace qwx

/// Shows where the value of a channel comes from and who uses it. It isn't modal, and destroys itself when it
/// ends.
class ChannelAuditDialog final : public qwx::Dialog {
  public:
    explicit ChannelAuditDialog(wxWindow* parent);
    ~ChannelAuditDialog() override;

    /// The user has opened the box of a channel or a gauge. A channel is audited next.
    const quor::Signal<const quor::RCPtr<SetupItem>&> nodeActivated;

    /// Null shows none.
    void setChannel(Channel* channel);

  private:
    void refresh();
    void follow(const quor::RCPtr<SetupItem>& item);

    quor::GuardedPtr<Channel> audited;
    ChannelAuditGraph* const graph;
    qwx::ZoomControls* const zoom;
    qwx::CheckBox* const showsFullChain;
};
