/*
 * Puts the audit graph into a window with zoom controls and a choice between direct users and the
 * full chain. A new channel and a click on the check box both lead to refresh(), which builds the
 * audit data anew and hands it to the graph. When the user opens a box, follow() first tells the
 * outside and then makes that channel the audited one.
 */
#include "features/channels/editor/channel_audit_dialog.h"

#include "features/channels/editor/channel_audit_graph.h"
#include "framework/base/translate.h"
#include "setup/channels/unified_channel_model.h"
#include "widgets/buttons/button.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"

using quor::translate;

ChannelAuditDialog::ChannelAuditDialog(wxWindow* parent)
    : Dialog(parent, translate("Channel Audit"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "ChannelAuditDialog"),
      graph(new ChannelAuditGraph(this)),
      zoom(new qwx::ZoomControls(this)),
      showsFullChain(new qwx::CheckBox(this, translate("Show full chain"))) {
    zoom->setTarget(graph);
    graph->viewChanged.connect(zoom, &qwx::ZoomControls::updateControls);
    graph->activated.connect(this, &ChannelAuditDialog::follow);
    showsFullChain->clicked.connect(this, &ChannelAuditDialog::refresh);

    auto row = qwx::SizerChain::horizontal();
    row.add(zoom, 0, wxALIGN_CENTRE_VERTICAL).add(showsFullChain, 0, wxALIGN_CENTRE_VERTICAL).addSpacer(0, 1);
    row.add(qwx::createOkButton(this, "Close"), 0, wxALIGN_CENTRE_VERTICAL);
    setDestroyWhenEnded(true);
    setContent(qwx::SizerChain::vertical().add(graph, 1, wxEXPAND).add(row, 0, wxEXPAND), {840, 400},
               "ChannelAuditDialog/geometry",
               {qwx::CheckBoxSetting(showsFullChain, "ChannelAuditDialog/deepGraph")});
    graph->SetFocus();
}

ChannelAuditDialog::~ChannelAuditDialog() {
    // The base class destroys both child windows later, so the link between them is cut while both
    // still exist.
    zoom->setTarget(nullptr);
}

void ChannelAuditDialog::setChannel(Channel* channel) {
    audited = channel;
    refresh();
}

void ChannelAuditDialog::refresh() {
    // The guarded pointer becomes null if the channel is deleted, and the audit is then empty.
    const ChannelAuditData data =
        audited ? ChannelAuditData(*audited, showsFullChain->GetValue()) : ChannelAuditData();
    const quor::String& name = data.audited.name;
    SetTitle(translate("Channel Audit") + (name.empty() ? quor::String() : " – " + name));
    graph->setData(data);
}

void ChannelAuditDialog::follow(const quor::RCPtr<SetupItem>& item) {
    // A receiver of the signal may close the dialog, so no member may be used afterwards before
    // this guard has been asked.
    const quor::Guard self(this);
    nodeActivated.emit(item);
    SetupChannel* const member = channelOfItem(item);
    // Gauges and events aren't channels: opening one emits the signal but keeps the present audit.
    if (!self.isAlive() || !member) return;
    setChannel(member->ownFamily() ? static_cast<Channel*>(member->ownFamily()) : member);
}
