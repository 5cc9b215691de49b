#pragma once

#include <functional>
#include <set>
#include <vector>

#include "framework/base/string.h"
#include "graphics/fonts/custom_code_page.h"

/// Finds the texts that a display draws in bitmap fonts, and converts them to bytes of the setup's code page.
/// It reports two problems. A conflict is a text channel that gauges show in both bitmap and vector fonts:
/// its text can only be right in one of them. Lost characters have no byte in the code page: the display
/// shows blanks for them.
///
/// Scanning changes nothing. Only convert the copy of a setup that an export makes.
class FontCharsetScan {
  public:
    /// Receives the text of a warning.
    using WarningSink = std::function<void(const quor::String&)>;

    /// `root` is the item that holds the setup's pages. Without a sink, warnings are logged.
    explicit FontCharsetScan(Velmora5::ItemHandle root, const CustomCodePage& codePage = {},
                             WarningSink sink = {});

    /// Scans all gauges that users see. The other functions only know the gauges that were scanned.
    void scanGauges();
    void scanGauge(Velmora5::ItemHandle gauge);
    /// True if the scanned gauges show text channels.
    bool hasTexts() const { return !inBitmapFonts.channels.empty() || !inVectorFonts.channels.empty(); }
    /// True if a channel is shown in both kinds of fonts, and has texts with characters that aren't ASCII.
    bool isConflict(Velmora5::ItemHandle channel) const;
    /// Returns all channels with a conflict, sorted by name.
    std::vector<Velmora5::ItemHandle> conflicts() const;

    struct LostCharacters {
        CodePageCollector characters;
        /// The first gauge or text channel with a lost character, or null.
        Velmora5::ItemHandle user = nullptr;

        quor::String warning() const;
    };
    LostCharacters lostCharacters() const;
    /// True if there may be texts in bitmap fonts with characters that aren't ASCII.
    bool hasForeignTexts() const;

    /// Warns of each conflict and of lost characters. Then converts the texts in bitmap fonts, which can't be
    /// read as texts afterwards.
    void reportConflictsAndConvert();

  private:
    using Items = std::set<Velmora5::ItemHandle>;
    /// The items that are drawn in one kind of font.
    struct Shown {
        Items gauges;
        Items channels;
        Items sources;
        Items followed; ///< the items whose references have been followed
    };

    static void addReferencedItems(Velmora5::ItemHandle item, Shown& shown);
    void warn(const quor::String& text) const;
    void convertTexts(Velmora5::ItemHandle top);

    const Velmora5::ItemHandle root;
    const CustomCodePage codePage;
    const WarningSink sink;
    Shown inBitmapFonts;
    Shown inVectorFonts;
    Items converted;
};
