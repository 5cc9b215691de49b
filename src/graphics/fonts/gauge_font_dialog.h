#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "graphics/fonts/embedded_font_faces_model.h"
#include "graphics/fonts/font_preview.h"
#include "graphics/fonts/gauge_font.h"
#include "widgets/files/latest_request.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class AbstractModelGrid;
class BitmapToggleButton;
class CheckBox;
template <class Value>
class DataBoundComboBox;
class Label;
class Panel;
class RadioButton;
class SpinBox;
class ZoomedBitmapView;
} // namespace qwx

/// A modal dialog that defines a bitmap or a vector font, and shows a preview. It changes the setup only when
/// the user embeds or erases a font file.
class GaugeFontDialog final : public qwx::Dialog {
  public:
    /// Without a setup there are no embedded fonts.
    GaugeFontDialog(wxWindow* parent, const quor::String& title, const GaugeFont& font,
                    std::shared_ptr<Setup> setup);

    const GaugeFont& font() const { return current; }
    /// Shows a font. If the display has no vector fonts, a vector font becomes a bitmap font.
    void setFont(GaugeFont font);

    /// Embeds a font file after the user has confirmed the licence, and selects its first face. Throws like
    /// `embedFont`.
    void addFontFile(const quor::String& path);
    /// Adds the fonts among the files. Returns false if there are none.
    bool onDropFontFiles(const std::vector<quor::String>& paths);

    /// Ends the dialog, unless the font isn't valid or its file isn't embedded.
    void accept() override;

  private:
    /// A spin box, and the member of the font that it shows.
    struct NumberBox {
        qwx::SpinBox* box;
        bool isVector;
        int (*read)(const GaugeFont& font);
        void (*write)(GaugeFont& font, int value);
    };
    struct NumberField;

    qwx::SizerChain createKindSection();
    void createBitmapPanel();
    void createVectorPanel();
    qwx::SizerChain createPreviewSection();
    qwx::AbstractModelGrid* createFacesGrid(wxWindow* parent, const char* key, FontFacesModel& faces);
    void addNumberBox(qwx::SizerChain& row, wxWindow* parent, const std::string& key,
                      const NumberField& field);
    void connectControls();

    /// Applies the user's change to the font. Ignores signals that controls emit while they are filled.
    void edit(const std::function<void(GaugeFont& font)>& change);
    void showKind();
    void showNumbers();
    void showBitmapFont();
    void showVectorFont();
    /// The preview of a bitmap font. It is made on a worker thread, as large fonts take seconds.
    struct ShownFont {
        wxImage picture;
        uint32_t uncompressedSize = 0;
        uint32_t compressedSize = 0;
    };
    using PreviewRequest = std::pair<GaugeFont, FontPreview::Options>;
    // The preview is passed by a pointer, as only one thread at a time may use a wxImage.
    using BitmapPreviews = qwx::LatestRequest<PreviewRequest, std::shared_ptr<const ShownFont>>;

    void updatePreview();
    void showBitmapPreview(const ShownFont& shown);
    void optimizeCell();

    quor::String faceNameFor(const GaugeFont& font) const;
    GaugeFont asBitmapFont() const;
    GaugeFont asVectorFont() const;

    void onExistingFontsClicked(wxWindow& button);
    void chooseFontFile();
    void eraseSelectedFile();
    void refreshFaces();

    const std::shared_ptr<Setup> setup;
    const bool supportsVector;
    EmbeddedFontFacesModel embeddedFaces;
    FontPreview preview; ///< for vector fonts
    GaugeFont current;
    GaugeFont lastBitmap;
    GaugeFont lastVector;
    bool isBuilt = false;
    bool isFilling = false;

    std::vector<NumberBox> numbers;
    qwx::RadioButton* bitmapKind;
    qwx::RadioButton* vectorKind;
    qwx::Panel* bitmapPanel;
    qwx::AbstractModelGrid* bitmapGrid;
    qwx::BitmapToggleButton* bold;
    qwx::BitmapToggleButton* italic;
    qwx::Label* uncompressedSize;
    qwx::Label* compressedSize;
    qwx::CheckBox* legacyMapping;
    qwx::CheckBox* clearType;
    qwx::Panel* vectorPanel;
    qwx::AbstractModelGrid* vectorGrid;
    qwx::Label* memorySize;
    qwx::DataBoundComboBox<quor::YesNoDefault>* antialiasing;
    qwx::CheckBox* emulateDisplay;
    qwx::CheckBox* showFontTable;
    qwx::ZoomedBitmapView* view;
    BitmapPreviews bitmapPreviews;
};
