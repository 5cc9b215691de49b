/*
 * Tests how font files get into a setup, are described there and become usable for drawing. A file
 * is stored as an item with its hash, texts and one group for each face; the tests compare these
 * with the file, and check that embedding and erasing are single undo steps and that refused files
 * change nothing. The later tests open saved setups whose items lack these details, and load fonts
 * from the program's own folder.
 */
#include "graphics/fonts/embedded_fonts.h"

#include <future>

#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "graphics/fonts/font_manager.h"
#include "graphics/fonts/font_setup.h"
#include "graphics/fonts/private_fonts.h"
#include "graphics/fonts/renamed_font.h"
#include "support/edit_checks.h"
#include "support/temporary_folder.h"

namespace {

class EmbeddedFonts : public testing::Test, protected FontSetup {
  protected:
    std::string pathOf(const char* name) const { return folder.path / name; }

    const TemporaryFolder folder;
};

// The item is named after the part of the file name before its first dot and the first six digits
// of the SHA-1 hash, so "Race.v2.ttf" becomes "Race-" and those digits.
TEST_F(EmbeddedFonts, AFileIsEmbeddedOnceAndErased) {
    const std::string path = pathOf("Race.v2.ttf");
    std::filesystem::copy_file(fileOfFamily("Liberation Sans", 700, true), path);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { embedFont(*setup, path); }));
    history.undo();
    EXPECT_FALSE(getPageItem(*setup, PAGE_FONTS));
    history.redo();
    EXPECT_TRUE(reopensUnmodified(*setup));

    const SetupItemAdaptor font = embeddedFontItems(*setup).at(0);
    // sha1sum prints the file name after the 40 digits of the hash.
    const std::string digest = printedBy("sha1sum " + path).substr(0, 40);
    EXPECT_EQ(digest, font.getUtf8String(VID_FONT_HASH));
    EXPECT_EQ("Race-" + digest.substr(0, 6), font.getUtf8String(VID_FONT));
    EXPECT_EQ("Race.v2.ttf", font.getUtf8String(VID_FILE_NAME));
    EXPECT_EQ(std::filesystem::file_size(path), font.getInteger(VID_DATA_SIZE));
    EXPECT_THAT(font.getUtf8String(VID_COMMENT),
                testing::MatchesRegex("Font: Ascender.*\nCopyright: Digit.*\nTrademark: Liberation.*\n"));
    const SetupItemAdaptor face = font.getGroupItem(0);
    EXPECT_EQ("Liberation Sans Bold Italic", face.getUtf8String(VID_NAME));
    EXPECT_EQ("Liberation Sans", face.getUtf8String(VID_FONT_WINDOWS_NAME));
    EXPECT_EQ(3u, face.getInteger(VID_FONT_STYLE));

    EXPECT_TRUE(changesNothing(*setup, [&] {
        // This is the same file under its original path and name. Its content is already embedded,
        // so the existing item comes back. "Race" without the digits names no item, and erasing it
        // does nothing.
        EXPECT_EQ(font, embedFont(*setup, fileOfFamily("Liberation Sans", 700, true)));
        eraseFont(*setup, "Race");
    }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { eraseFont(*setup, font.getString(VID_FONT)); }));
    EXPECT_TRUE(embeddedFontItems(*setup).empty());
    history.undo();
    EXPECT_EQ(1u, embeddedFaceItems(*setup).size());
}

TEST_F(EmbeddedFonts, WhatIsNoFontLeavesNothingBehind) {
    quor::writeFileBytes(pathOf("empty.ttf"), "");
    quor::writeFileBytes(pathOf("text.ttf"), std::string(2000, 'x'));
    // The missing and the empty file fail while loading, with a message that goes on with the
    // path. The text file loads and is refused by FreeType.
    for (const auto& [name, message] : {std::pair("missing.ttf", "Could not load font file /"),
                                        {"empty.ttf", "Could not load font file /"},
                                        {"text.ttf", "FreeType error: Unknown File Format"}}) {
        const auto embed = [this, path = pathOf(name)] { embedFont(*setup, path); };
        const auto isRefused = testing::ThrowsMessage<quor::Exception>(testing::StartsWith(message));
        EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_THAT(embed, isRefused); }));
    }
}

TEST_F(EmbeddedFonts, NamedInstancesAreFacesOfTheirOwn) {
    const SetupItemAdaptor font = embedFont(*setup, variableFontFile);
    ASSERT_EQ(9, font.itemCount(TID_GROUP)) << "the regular instance is the face itself";
    const GaugeFont thin = vectorFontOf(font, 40, 1), black = vectorFontOf(font, 40, 8);
    EXPECT_THAT(thin.displayName.toUtf8(), testing::AnyOf("Inter Thin", "Inter Variable Thin"));
    // FreeType keeps the number of a named instance, counted from 1, in the upper 16 bits of the
    // face index: 0x90000 is instance 9 of face 0. Group 8 holds instance 9 because the regular
    // instance has no group of its own; refIndex is the position among the groups.
    EXPECT_EQ(0x90000u, black.faceIndex);
    EXPECT_EQ(8, black.refIndex);
    FontManager& fonts = FontManager::of(*setup);
    // Thin and black must really differ in the glyphs drawn, not just in name: the stem of the "I"
    // grows by more than 4 pixels.
    EXPECT_LT(fonts.getMetrics(thin)->glyph('I')->box.width + 4,
              fonts.getMetrics(black)->glyph('I')->box.width);
}

// Saves items that hold font data but no hash or faces, as loading has to add them. The broken
// item carries bytes that are no font and a hash shaped like a path; opening must get past it, and
// it contributes no face.
TEST_F(EmbeddedFonts, LoadingCompletesOldItemsAndInstallsTheirFaces) {
    const SetupItemAdaptor page = addPage(contents, PAGE_FONTS);
    addWithFont(page, TID_GAUGE, "", {"old", 1})
        .insertData(quor::readFileBytes(renamedFont(folder.path, "Paddock")));
    SetupItemAdaptor broken = addWithFont(page, TID_GAUGE, "", {"broken", 1});
    broken.insertData(std::string(50, 'x'));
    broken.setUtf8(VID_FONT_HASH, "../../escape");
    ASSERT_EQ(0u, setup->getSession().saveFile(pathOf("old")));
    // Without this check, a family that was already installed would make the later search succeed
    // for the wrong reason.
    ASSERT_FALSE(platform::findFont("Paddock", 400, false));

    // The preview is opened on another thread, and get() waits for it. The face it installs can be
    // found from this thread afterwards.
    const auto preview =
        std::async(std::launch::async, [&] { return ::Setup::openPreview(pathOf("old")); }).get();
    EXPECT_EQ(1u, embeddedFaceItems(*preview).size());
    EXPECT_TRUE(platform::findFont("Paddock", 400, false));

    const auto opened = ::Setup::openShared(pathOf("old"));
    // Completing the items counts as a change. Once saved, the setup has all details and opens
    // unmodified.
    EXPECT_TRUE(opened->isModified());
    EXPECT_EQ(40u, embeddedFontItems(*opened).at(0).getUtf8String(VID_FONT_HASH).size());
    EXPECT_EQ("Paddock", embeddedFaceItems(*opened).at(0).getUtf8String(VID_FONT_WINDOWS_NAME));
    EXPECT_TRUE(reopensUnmodified(*opened));
}

TEST_F(EmbeddedFonts, TheProgramsOwnFontsCountAsInstalled) {
    const std::filesystem::path fonts = quor::getCommonDataPath("Fonts").toUtf8();
    // A file that is no font must not keep the others in the folder from loading.
    quor::writeFileBytes((fonts / "broken.ttf").string(), "no font");
    renamedFont(fonts, "Pitlane");
    loadPrivateFonts();
    EXPECT_THAT(platform::fontFamilies(), testing::Contains("Pitlane"));
}

} // namespace
