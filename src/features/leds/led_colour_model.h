#pragma once

#include <memory>
#include <optional>

#include "framework/base/colour.h"
#include "framework/models/random_access_model.h"
#include "widgets/graphics/gradient.h"
#include "widgets/properties/typed_property.h"

class Setup;
struct LedLayout;

namespace qwx {
class IGridCellRenderer;
class ModelComboBox;
} // namespace qwx

/// A colour that users can choose for an LED.
struct LEDColour {
    quor::String name;
    uint16_t code = 0; ///< the number in setups
    quor::ColourRgba rgba;
    bool channelDriven = false; ///< true if a channel determines the colour
};

class LEDColourTraits : public quor::FieldTraitsColumns<LEDColour> {
  public:
    LEDColourTraits();
};

/// A list of colours that users can choose for some LEDs.
class LEDColourModel final : public quor::VectorModel<LEDColour, LEDColourTraits> {
  public:
    LEDColourModel() = default;
    explicit LEDColourModel(const LedLayout& layout) { setLayout(layout); }

    void setLayout(const LedLayout& layout);
    void addColour(LEDColour colour) { append(std::move(colour)); }

    /// Returns an invalid index for an unknown code.
    quor::ModelIndex indexOfCode(uint16_t code) const;
    /// Returns the entry of a code; black without a name for an unknown one.
    LEDColour entryOfCode(uint16_t code) const;
    quor::ColourRgba rgbaOfCode(uint16_t code) const { return entryOfCode(code).rgba; }
    /// Returns the code of a name, or of the colour that is nearest to "#RRGGBB".
    std::optional<uint16_t> codeOfName(const quor::String& name) const;
    /// Returns the code; for LEDs that can only be off or on, 0 or the code of "on".
    uint16_t normalizeCode(uint16_t code) const;

    /// Returns the colour of a row, or a gradient if a channel determines the colour.
    std::optional<qwx::Gradient> swatchOfRow(int row) const;
    /// Returns a renderer that draws rows with their colours. It may outlive the model.
    quor::RCPtr<qwx::IGridCellRenderer> renderer() const;
    /// Makes a box in which users choose a colour. It must be deleted before the model.
    qwx::ModelComboBox* createComboBox(wxWindow* parent, uint16_t code, bool isInCell, long style = 0);
};

/// A property with the code of a colour. Its text is the colour's name; an unknown name changes nothing.
class LEDColourPropertyPolicy : public quor::PropertyPolicy {
  public:
    explicit LEDColourPropertyPolicy(std::shared_ptr<LEDColourModel> colours) : colours(std::move(colours)) {}

    quor::String toText(uint16_t code) const { return colours->entryOfCode(code).name; }
    std::optional<uint16_t> fromText(const quor::String& name) const { return colours->codeOfName(name); }
    quor::Variant toVariant(uint16_t code) const { return int(code); }
    std::optional<uint16_t> fromVariant(const quor::Variant& value) const;
    wxWindow* createEditor(quor::TypedProperty<uint16_t>& property,
                           const quor::PropertyEditorContext& context, long style) const;

  private:
    std::shared_ptr<LEDColourModel> colours;
};

extern template class quor::Property2<uint16_t, LEDColourPropertyPolicy>;
