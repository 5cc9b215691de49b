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

    /// Overrides update their editor, and then call this function.
    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    /// Selects the listed channels if the list has the focus.
    void selectAll() override;
    void selectNone() override;
    bool deleteSelection() override;
    bool canSelectAll() override;
    bool canSelectNone() override;
    bool canDelete() override;

    ChannelListPanel* const channelList;

  protected:
    /// The differences between these pages. Texts are in English.
    struct Description {
        const char* name; ///< also the name of the page's settings
        ChannelFilterWord filter = FilterWord::ValueChannels;
        ChannelKind newChannelKind = ChannelKind::Scalar;
        const char* listTitle = nullptr; ///< the title of the list's first column; may be null
        const char* emptyText = nullptr;
        int editorWidth = 0; ///< 0 if the editor fills the right side
        bool remembersLayout = true;
    };

    ChannelListTab(wxWindow* parent, const Description& description);

    /// The parent of the editor, which scrolls if the editor doesn't fit.
    qwx::ScrolledForm* const editorArea;
    /// Puts the editor into its area, and restores the saved layout. To be called as the last step of the
    /// constructor.
    void setEditor(wxWindow* editor);
    /// The list's proxy, to which columns can be added. Null if the list has no title.
    ChannelListProxy* listProxy() const { return proxy.get(); }
    /// Shows the selected channels in the editor.
    virtual void showSelection() = 0;

  private:
    const Description description;
    const std::unique_ptr<ChannelListProxy> proxy;
    quor::SettingsProperties settings;
};
