#pragma once

#include <memory>

#include "graphics/bitmaps/graphic_source.h"
#include "widgets/windows/panel.h"

class GraphicSourceModel;
class Setup;

namespace qwx {
class Button;
class ButtonEdit;
} // namespace qwx

/// The base of both pickers for a graphic source. The user can choose a source of the setup, add a picture
/// from a file, reload the picture from its file, or choose no graphic. A picker is disabled until it is
/// attached.
class GraphicPickerBase : public qwx::Panel {
  public:
    /// Emitted when the user has picked a source, which is never an empty pointer.
    const quor::Signal<quor::GuardedPtr<GraphicSource>> changed;
    /// Undoes adding the picked source if it was just read from a file. Called by receivers of `changed`.
    void refuse() { isRefused = true; }

    /// Sets the setup and the list that the user can choose from. Without a list, all graphics of the setup
    /// are offered.
    void attach(std::shared_ptr<Setup> newSetup, GraphicSourceModel* list = nullptr);
    /// Makes `selectGraphic` first offer only graphics of this size.
    void setRequiredSize(wxSize size) { requiredSize = size; }

    /// Returns the shown source, or `nullGraphicSource`.
    quor::GuardedPtr<GraphicSource> source() const;
    void setSource(const quor::GuardedPtr<GraphicSource>& source);
    void setGraphic(const quor::GuardedPtr<Graphic>& graphic);
    /// Shows that the edited objects have different sources, until a source is set.
    void setMultiple();

    // The commands of the buttons. The picker may be destroyed while a command runs.
    void selectGraphic();
    void openFile();
    /// Adds the picture of a file and picks it. The user is asked how to resize a picture larger than the
    /// screen.
    void loadFile(const quor::String& path);
    void reload();
    void clear();

  protected:
    explicit GraphicPickerBase(wxWindow* parent);

    /// Appends the buttons for reload, open and clear to the sizer.
    void addButtons(wxSizer& sizer);
    bool isMultiple() const { return showsMultiple; }
    virtual void showSource() = 0;

  private:
    void take(quor::GuardedPtr<GraphicSource> picked);
    /// Returns an empty pointer if the user cancels.
    quor::GuardedPtr<GraphicSource> importFile(const quor::String& path);

    std::shared_ptr<Setup> setup;
    quor::GuardedPtr<GraphicSourceModel> model;
    quor::GuardedPtr<GraphicSource> current;
    wxSize requiredSize;
    bool showsMultiple = false;
    bool isRefused = false;
};

/// A picker of one line that shows the source's name.
class GraphicPicker final : public GraphicPickerBase {
  public:
    /// The style is used for the box with the name.
    explicit GraphicPicker(wxWindow* parent, long style = 0);

  private:
    void showSource() override;

    qwx::ButtonEdit* const name;
};

/// A picker that shows a thumbnail, and the graphic's name and sizes.
class GraphicPickerLarge final : public GraphicPickerBase {
  public:
    explicit GraphicPickerLarge(wxWindow* parent);

  private:
    void showSource() override;
    void paintPreview();

    qwx::Panel* const preview;
};
