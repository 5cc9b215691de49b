#pragma once

#include <memory>

#include "framework/models/settings_properties.h"
#include "setup/panels/app_panel.h"
#include "setup/pickers/channel_list_panel.h"

namespace qwx {
class ScrolledForm;
}

/// The base of the pages that list channels of some kind on the left, and edit the selected one on the right.
class ChannelListTab : public AppPanel {
  public:
    ~ChannelListTab() override;

    /// Heirs give the setup to their editor first.
    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    /// The channels that the user sees, while the list has the keyboard's focus.
    void selectAll() override;
    void selectNone() override;
    bool deleteSelection() override;
    bool canSelectAll() override;
    bool canSelectNone() override;
    bool canDelete() override;

    ChannelListPanel* const channelList;

  protected:
    /// In what the pages differ. Texts are in English.
    struct Description {
        const char* name; ///< also the group of its settings
        ChannelFilterWord filter = FilterWord::ValueChannels;
        ChannelKind newChannelKind = ChannelKind::Scalar;
        const char* listTitle = nullptr; ///< gives the list a proxy, whose first column has this title
        const char* emptyText = nullptr;
        int editorWidth = 0; ///< the rest stays empty; with 0 the editor takes all
        bool remembersLayout = true;
    };

    ChannelListTab(wxWindow* parent, const Description& description);

    /// The parent of the editor. What doesn't fit into it can be scrolled to.
    qwx::ScrolledForm* const editorArea;
    /// The last step in making the page.
    void setEditor(wxWindow* editor);
    /// For further columns. Null without a title for the list.
    ChannelListProxy* listProxy() const { return proxy.get(); }
    /// Gives the editor what is selected in the list. Also called when that has stayed the same.
    virtual void showSelection() = 0;

  private:
    const Description description;
    const std::unique_ptr<ChannelListProxy> proxy;
    quor::SettingsProperties settings;
};
