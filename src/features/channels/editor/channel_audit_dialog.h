#pragma once

#include "setup/channels/channel.h"
#include "widgets/frames/dialog.h"

class ChannelAuditGraph;

namespace qwx {
class CheckBox;
class ZoomControls;
} // namespace qwx

/// Shows the sources of a channel's value and the items that use it. The dialog isn't modal, and deletes
/// itself when it ends.
class ChannelAuditDialog final : public qwx::Dialog {
  public:
    explicit ChannelAuditDialog(wxWindow* parent);
    ~ChannelAuditDialog() override;

    /// Emitted when the user has opened an item.
    const quor::Signal<const quor::RCPtr<SetupItem>&> nodeActivated;

    /// Shows the audit of a channel, or none if it is null.
    void setChannel(Channel* channel);

  private:
    void refresh();
    void follow(const quor::RCPtr<SetupItem>& item);

    quor::GuardedPtr<Channel> audited;
    ChannelAuditGraph* const graph;
    qwx::ZoomControls* const zoom;
    qwx::CheckBox* const showsFullChain;
};
