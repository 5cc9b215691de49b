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

/// A colour that an LED can be given.
struct LEDColour {
    quor::String name;
    uint16_t code = 0; ///< as setups hold it
    quor::ColourRgba rgba;
    bool channelDriven = false; ///< a channel tells the display which colour it is
};

class LEDColourTraits : public quor::FieldTraitsColumns<LEDColour> {
  public:
    LEDColourTraits();
};

/// The colours of some LEDs, as a list to choose from. Of entries with the same code or name, the first one
/// counts.
class LEDColourModel final : public quor::VectorModel<LEDColour, LEDColourTraits> {
  public:
    LEDColourModel() = default;
    explicit LEDColourModel(const LedLayout& layout) { setLayout(layout); }

    void setLayout(const LedLayout& layout);
    void addColour(LEDColour colour) { append(std::move(colour)); }

    /// The invalid index for an unknown code.
    quor::ModelIndex indexOfCode(uint16_t code) const;
    /// An unknown code is black, and has no name.
    LEDColour entryOfCode(uint16_t code) const;
    quor::ColourRgba rgbaOfCode(uint16_t code) const { return entryOfCode(code).rgba; }
    /// Also of the colour that is nearest to "#RRGGBB".
    std::optional<uint16_t> codeOfName(const quor::String& name) const;
    /// A list of two is that of an LED that is off or on: all colours but 0 become its second one.
    uint16_t normalizeCode(uint16_t code) const;

    /// The colour of a row, or red, green and blue for one that a channel drives. Nothing without such a row.
    std::optional<qwx::Gradient> swatchOfRow(int row) const;
    /// Draws the rows with their swatches. It may outlive the model.
    quor::RCPtr<qwx::IGridCellRenderer> renderer() const;
    /// A box to choose a colour from, which dies before the list.
    qwx::ModelComboBox* createComboBox(wxWindow* parent, uint16_t code, bool isInCell, long style = 0);
};

/// The code of one of the colours of a list. Texts are their names; an unknown one changes nothing.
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
