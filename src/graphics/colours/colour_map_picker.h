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

    /// The user has chosen another gradient. No undo step is open.
    const quor::Signal<const ColourGradient&> changed;

    /// What the ends of the range are.
    quor::units::NumberKindGetter numberKind;

    void setSetup(std::shared_ptr<Setup> newSetup) { setup = std::move(newSetup); }

    const ColourGradient& value() const { return current; }
    void setValue(const ColourGradient& gradient);
    /// For a selection of gradients that differ, until one is set.
    void setMultiple();
    /// It shows what the user tries in the dialog.
    void setPreviewTarget(const quor::GuardedPtr<ColourGradientWithPreview>& target) {
        previewTarget = target;
    }

    // The buttons. Each may destroy the picker.
    void configure();
    void clear();

  private:
    void take(const ColourGradient& chosen);
    /// In place of the strip, which an empty text brings back.
    void showText(const quor::String& text);

    std::shared_ptr<Setup> setup;
    ColourGradient current;
    bool isMultiple = false;
    quor::GuardedPtr<ColourGradientWithPreview> previewTarget;
    ColourMapPreviewPanel* const strip;
    qwx::Label* const label;
};
