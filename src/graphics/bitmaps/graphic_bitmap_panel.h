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

/// The page "Images". It lists the setup's graphics as thumbnails, and shows details and commands for the
/// selected ones. Each command is one undo step.
class GraphicBitmapPanel final : public AppPanel {
  public:
    explicit GraphicBitmapPanel(wxWindow* parent);
    ~GraphicBitmapPanel() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Selects the graphic, but always returns false, so that this page isn't opened for it.
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    bool canDelete() override { return !selectedGraphics().empty(); }
    bool deleteSelection() override;

    /// Imports each file in an undo step of its own. Shows a message for each file that holds no picture.
    void importFiles(const quor::StringList& paths);

    // These functions are called once the user has chosen a file. They throw a quor::Exception if it holds no
    // picture.

    /// Adds the file's picture. If the setup has a graphic of this file, its picture is replaced.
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
