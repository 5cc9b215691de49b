#pragma once

#include "framework/models/model_proxy_sort.h"
#include "widgets/windows/panel.h"

namespace qwx {
class AbstractModelGrid;
}

/// Channels of which the user chooses some. Each implementation has its own rules for the choice.
class ChannelSelectorInterface {
  public:
    virtual ~ChannelSelectorInterface() = default;

    /// `availableModel` has the channels that aren't chosen. Both models live as long as this object.
    virtual quor::Model& availableModel() = 0;
    virtual quor::Model& selectedModel() = 0;
    virtual void moveToSelected(const quor::ModelSelection& selection) = 0;
    virtual void moveToAvailable(const quor::ModelSelection& selection) = 0;
};

/// Two lists, one of available and one of selected channels. Buttons, double clicks and Enter move channels
/// between them.
class ChannelSelectorPanel final : public qwx::Panel {
  public:
    explicit ChannelSelectorPanel(wxWindow* parent);
    ~ChannelSelectorPanel() override;

    /// The caller owns the selector. Null shows nothing.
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
