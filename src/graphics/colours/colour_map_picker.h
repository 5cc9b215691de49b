#pragma once

#include <memory>

#include "framework/units/number_kind.h"
#include "graphics/colours/colour_gradient_with_preview.h"
#include "widgets/windows/panel.h"

class ColourMapPreviewPanel;
class Setup;

namespace qwx {
class Label;
}

/// One line that shows a gradient, with buttons that configure and clear it.
class ColourMapPicker final : public qwx::Panel {
  public:
    ColourMapPicker(wxWindow* parent, std::shared_ptr<Setup> setup, const ColourGradient& value = {},
                    long style = 0);

    /// Emitted when the user has chosen another gradient. The picker opens no undo step.
    const quor::Signal<const ColourGradient&> changed;

    /// The kind of number for the ends of the range.
    quor::units::NumberKindGetter numberKind;

    void setSetup(std::shared_ptr<Setup> newSetup) { setup = std::move(newSetup); }

    const ColourGradient& value() const { return current; }
    void setValue(const ColourGradient& gradient);
    /// Shows that the edited objects have different gradients, until `setValue` is called.
    void setMultiple();
    /// Sets the object that previews what the user tries in the dialog.
    void setPreviewTarget(const quor::GuardedPtr<ColourGradientWithPreview>& target) {
        previewTarget = target;
    }

    // The commands of the buttons. The picker may be destroyed while a command runs.
    void configure();
    void clear();

  private:
    void take(const ColourGradient& chosen);
    /// Shows a text in place of the strip. An empty text shows the strip again.
    void showText(const quor::String& text);

    std::shared_ptr<Setup> setup;
    ColourGradient current;
    bool isMultiple = false;
    quor::GuardedPtr<ColourGradientWithPreview> previewTarget;
    ColourMapPreviewPanel* const strip;
    qwx::Label* const label;
};
