#pragma once

#include <vector>

#include "framework/base/string_list.h"
#include "framework/models/settings_properties.h"
#include "setup/panels/app_panel.h"
#include "setup/panels/setup_watcher.h"

class Graphic;
class GraphicModel;
class SetupItem;

namespace qwx {
class AbstractModelGrid;
class Button;
class CheckBox;
class LabelSelectable;
class SizerChain;
class ZoomedBitmapView;
} // namespace qwx

/// The page "Images": the setup's graphics as thumbnails, and beside them what there is to know of the
/// selected ones and to do with them. Each command is one undo step.
class GraphicBitmapPanel final : public AppPanel {
  public:
    explicit GraphicBitmapPanel(wxWindow* parent);
    ~GraphicBitmapPanel() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Selects a graphic, but answers false: the pages that use it are the ones to open.
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    bool canDelete() override { return !selectedGraphics().empty(); }
    bool deleteSelection() override;

    /// Each file in a step of its own. The user is told of those that hold no picture.
    void importFiles(const quor::StringList& paths);

    // What follows the choice of a file. They throw a quor::Exception for one that holds no picture.

    /// A graphic that the setup has of this file is read again.
    void importFile(const quor::String& path);
    void replaceByFile(Graphic& graphic, const quor::String& path);

  private:
    using Graphics = std::vector<quor::GuardedPtr<Graphic>>;

    wxWindow* createRightPanel(wxWindow* parent);
    qwx::SizerChain createDetails(wxWindow* parent);
    qwx::Button* createButton(wxWindow* parent, const char* key, const quor::String& label,
                              void (GraphicBitmapPanel::*command)());

    Graphics selectedGraphics() const;
    void select(const quor::RCPtr<SetupItem>& graphic);
    void updateDetails();

    void deleteGraphics();
    void deleteUnusedGraphics();
    void replaceGraphic();
    void mergeGraphics();
    void loadGraphic();
    void exportGraphics();
    void setDitheringMode(bool isOn);

    quor::GuardedPtr<GraphicModel> model;
    SetupWatcher watcher;
    quor::SettingsProperties settings;

    qwx::AbstractModelGrid* graphicList;
    qwx::LabelSelectable* filename;
    qwx::LabelSelectable* resolution;
    qwx::LabelSelectable* size;
    qwx::LabelSelectable* uncompressedSize;
    qwx::LabelSelectable* whereUsed;
    qwx::Button* deleteButton;
    qwx::Button* replaceButton;
    qwx::Button* mergeButton;
    qwx::Button* exportButton;
    qwx::Button* deleteUnusedButton;
    qwx::CheckBox* dither16bpp;
    qwx::ZoomedBitmapView* previewWindow;
};
