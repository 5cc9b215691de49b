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

/// What both pickers of a graphic source do: choose one of a setup's, add a picture from a file, make the
/// picture again from its file, or choose none. A picker is disabled until it is attached.
///
/// Adding and reloading are undo steps of their own. No step is open while `changed` is emitted.
class GraphicPickerBase : public qwx::Panel {
  public:
    /// The user has picked. The source is never an empty pointer.
    const quor::Signal<quor::GuardedPtr<GraphicSource>> changed;

    /// Offers a list of the setup, without one its graphics, and shows no graphic.
    void attach(std::shared_ptr<Setup> newSetup, GraphicSourceModel* list = nullptr);
    /// The dialog first offers only graphics of this size.
    void setRequiredSize(wxSize size) { requiredSize = size; }

    /// `nullGraphicSource` for no graphic, also once the source has died.
    quor::GuardedPtr<GraphicSource> source() const;
    void setSource(const quor::GuardedPtr<GraphicSource>& source);
    void setGraphic(const quor::GuardedPtr<Graphic>& graphic);
    /// For a selection of sources that differ, until one is set.
    void setMultiple();

    // The buttons. Each may destroy the picker.
    void selectGraphic();
    void openFile();
    /// What follows the choice of a file. One that is larger than the display's screen is resized first.
    void loadFile(const quor::String& path);
    void reload();
    void clear();

  protected:
    explicit GraphicPickerBase(wxWindow* parent);

    /// Reload, open and clear, behind what the sizer has.
    void addButtons(wxSizer& sizer);
    bool isMultiple() const { return showsMultiple; }
    virtual void showSource() = 0;

  private:
    void take(quor::GuardedPtr<GraphicSource> picked);
    /// Empty when the user cancels.
    quor::GuardedPtr<GraphicSource> importFile(const quor::String& path);

    std::shared_ptr<Setup> setup;
    quor::GuardedPtr<GraphicSourceModel> model;
    quor::GuardedPtr<GraphicSource> current;
    wxSize requiredSize;
    bool showsMultiple = false;
};

/// One line with the source's name.
class GraphicPicker final : public GraphicPickerBase {
  public:
    /// The style is that of the name's box.
    explicit GraphicPicker(wxWindow* parent, long style = 0);

  private:
    void showSource() override;

    qwx::ButtonEdit* const name;
};

/// A thumbnail with the graphic's name and sizes.
class GraphicPickerLarge final : public GraphicPickerBase {
  public:
    explicit GraphicPickerLarge(wxWindow* parent);

  private:
    void showSource() override;
    void paintPreview();

    qwx::Panel* const preview;
};
