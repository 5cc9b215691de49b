#pragma once

#include <functional>
#include <memory>

#include "graphics/bitmaps/graphic_selector_model.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/windows/panel.h"

class ChannelPicker;
class UnifiedChannel;

namespace qwx {
class Button;
class ModelGrid;
class SizerChain;
class SpinBox;
class SpinBoxDouble;
class TextEdit;
} // namespace qwx

/// Edits one graphic selector: its name, its input, what it shows in the self test, and its entries.
class GraphicSelectorEditor final : public qwx::Panel {
  public:
    explicit GraphicSelectorEditor(wxWindow* parent);
    ~GraphicSelectorEditor() override;

    /// If the setup or the channel is null, the editor is empty and disabled.
    void setSetup(const std::shared_ptr<Setup>& newSetup);
    void setChannel(UnifiedChannel* newChannel);
    /// Shows that several selectors are selected, which can't be edited.
    void showMultiple();
    /// Returns the width that all columns need.
    int wantedWidth() const;

  private:
    qwx::SizerChain createFields();
    qwx::SizerChain createButtons();
    void createGrid();
    void connectControls();
    void fitGraphicColumns();

    void refreshControls();
    void updateEnabledStates();
    void selectRow(int row);

    /// Makes a change that the user has entered in a control, and updates all controls.
    void edit(const std::function<void()>& change);
    void editSelector(const quor::String& stepName, const std::function<void()>& change);
    void setInput(UnifiedChannel* input);
    void insertEntry();
    void deleteEntries();

    std::shared_ptr<Setup> setup;
    quor::GuardedPtr<UnifiedChannel> channel;
    quor::GuardedPtr<GraphicSourceInput> selector;
    GraphicSelectorModel model;
    SetupWatcher watcher;
    bool showsMultiple = false;
    bool updating = false;

    qwx::TextEdit* nameEdit;
    ChannelPicker* inputPicker;
    qwx::SpinBoxDouble* selfTestDelay;
    qwx::SpinBox* selfTestIcon;
    qwx::SpinBox* count;
    qwx::Button* insertButton;
    qwx::Button* deleteButton;
    qwx::ModelGrid* grid;
};
