#pragma once

#include "framework/models/model_proxy_sort.h"
#include "widgets/windows/panel.h"

namespace qwx {
class AbstractModelGrid;
}

/// Channels of which the user chooses some. Each implementation has rules of its own for that.
class ChannelSelectorInterface {
  public:
    virtual ~ChannelSelectorInterface() = default;

    /// The channels that aren't chosen, and those that are. They live as long as the selector.
    virtual quor::Model& availableModel() = 0;
    virtual quor::Model& selectedModel() = 0;
    /// Both take rows of the model from which they move channels.
    virtual void moveToSelected(const quor::ModelSelection& selection) = 0;
    virtual void moveToAvailable(const quor::ModelSelection& selection) = 0;
};

/// Two lists, of available and of selected channels, with buttons that move channels between them. A double
/// click or Enter moves them too.
class ChannelSelectorPanel final : public qwx::Panel {
  public:
    explicit ChannelSelectorPanel(wxWindow* parent);
    ~ChannelSelectorPanel() override;

    /// The selector belongs to the caller. Null shows nothing.
    void setSelector(ChannelSelectorInterface* newSelector);

  private:
    qwx::AbstractModelGrid* createGrid(quor::ModelProxySort& sorted, const char* helpKey);
    void moveToSelected();
    void moveToAvailable();

    ChannelSelectorInterface* selector = nullptr;
    quor::ModelProxySort availableSort;
    quor::ModelProxySort selectedSort;
    qwx::AbstractModelGrid* const available;
    qwx::AbstractModelGrid* const selected;
};
