#pragma once

#include <functional>
#include <set>
#include <vector>

#include "framework/base/string.h"
#include "graphics/fonts/custom_code_page.h"

/// Finds the texts that a display draws in bitmap fonts, and rewrites them as bytes of the setup's code page.
/// A text channel that gauges show in fonts of both kinds can only be right in one of them: a conflict. For a
/// character that has no byte the display shows a blank: it is lost.
///
/// Scanning only reads, so it serves open setups too. Converting is for an export's copy of the store.
class FontCharsetScan {
  public:
    /// Takes the text of a warning.
    using WarningSink = std::function<void(const quor::String&)>;

    /// The root holds the setup's pages. Without a sink, warnings go to the log.
    explicit FontCharsetScan(Velmora5::ItemHandle root, const CustomCodePage& codePage = {},
                             WarningSink sink = {});

    /// Comes before all else.
    void scanGauges();
    void scanGauge(Velmora5::ItemHandle gauge);
    /// Whether the gauges that were scanned show text channels.
    bool hasTexts() const { return !inBitmapFonts.channels.empty() || !inVectorFonts.channels.empty(); }
    /// Whether a channel is shown in both kinds of fonts, and has texts that are more than ASCII.
    bool isConflict(Velmora5::ItemHandle channel) const;
    /// All such channels, in the order of their names.
    std::vector<Velmora5::ItemHandle> conflicts() const;

    struct LostCharacters {
        CodePageCollector characters;
        Velmora5::ItemHandle user = nullptr; ///< a gauge that has one in its own texts, or a text channel

        quor::String warning() const;
    };
    LostCharacters lostCharacters() const;
    /// Whether texts in bitmap fonts have more than ASCII.
    bool hasForeignTexts() const;

    /// Warns of each conflict and of lost characters, and converts the gauges with bitmap fonts, their text
    /// channels and the sensors of those. Each value is converted once, and is no text any more afterwards.
    /// Names and references stay.
    void reportConflictsAndConvert();

  private:
    using Items = std::set<Velmora5::ItemHandle>;
    /// What is drawn in one kind of font.
    struct Shown {
        Items gauges;
        Items channels;
        Items sources;
        Items followed; ///< whose references are known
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
