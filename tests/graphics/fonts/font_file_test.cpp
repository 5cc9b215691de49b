/*
 * Tests the reader of font files, which takes names from the name table and lists the faces. Small
 * hand-made files check text encodings, precedence and damaged input; installed fonts are compared
 * with what fontTools and fc-scan report. Files that are no fonts must give no names and an error
 * for their faces, and paths that cannot be read give no file at all.
 */
#include "graphics/fonts/font_file.h"

#include <sstream>

#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "framework/services/files.h"
#include "graphics/fonts/font_setup.h"
#include "support/damaged_input.h"
#include "support/temporary_folder.h"

namespace {

struct NameRecord {
    uint16_t platform;
    uint16_t id;
    std::string bytes;
};

// Builds the smallest file with a name table: a header of 12 bytes, one table entry of 16, and the
// table at offset 28. Its tag is in capitals, which the reader has to accept.
std::string fileWithNames(const std::vector<NameRecord>& records) {
    std::string file, texts;
    // Writes 16-bit numbers with the high byte first, as font files have them. Larger values are
    // cut to their low 16 bits.
    const auto words = [&](std::initializer_list<size_t> numbers) {
        for (const size_t number : numbers) file += {char(number >> 8), char(number)};
    };
    words({1, 0, 1, 0, 0, 0});
    file += "NAME";
    // The last number is where the texts start within the table, after 6 bytes and 12 for each
    // record: 66 for five records.
    words({0, 0, 0, 28, 0, 0, 0, records.size(), 6 + 12 * records.size()});
    for (const NameRecord& record : records) {
        // The text's offset is the length of the texts so far, so it must be taken before this one
        // is appended.
        words({record.platform, 0, 0, record.id, record.bytes.size(), texts.size()});
        texts += record.bytes;
    }
    return file + texts;
}

TEST(FontFiles, TheFirstNameOfEachKindCounts) {
    const std::string bytes = fileWithNames({{1, 0, "\xA9 Caf\x8E"},
                                             {3, 0, std::string("\0L\0a\0t\0e", 8)},
                                             {3, 300, std::string("\0X", 2)},
                                             {1, 2, "Bold ITALIC"},
                                             {0, 1, std::string("\x04\x16\0!\0\0\0?", 8)}});
    const FontNames names = FontFile(bytes).names().value();
    EXPECT_EQ("© Café", names.copyright.toUtf8());
    EXPECT_EQ("Ж!", names.family.toUtf8());
    EXPECT_TRUE(names.trademark.empty());
    EXPECT_TRUE(names.isBold() && names.isItalic() && !names.isRegular());
    EXPECT_TRUE(survivesDamage(bytes, [](const std::string& input) { FontFile(input).names(); }));
}

TEST(FontFiles, OtherFilesAreRefused) {
    const FontFile text(std::string(2000, 'x'));
    // Asking for names merely gives nothing, while asking for faces throws. A directory can be no
    // font file either.
    EXPECT_FALSE(text.names());
    EXPECT_THAT([&] { text.faces(); }, testing::ThrowsMessage<quor::Exception>(
                                           testing::StrEq("FreeType error: Unknown File Format")));
    EXPECT_FALSE(FontFile::open("/no/such/font.ttf"));
    EXPECT_FALSE(FontFile::open("/usr"));
}

TEST(FontFiles, NamesAreThoseThatFontToolsReads) {
    for (const std::string& path :
         {fileOfFamily("DejaVu Sans"), fileOfFamily("Liberation Serif", 700, true)}) {
        const FontNames names = FontFile::open(path)->names().value();
        std::string all;
        // The order is that of the name ids 0 to 7, which the script goes through. It prints the
        // first record of each id, or nothing, so missing names agree as empty fields.
        for (const quor::String& name :
             {names.copyright, names.family, names.subfamily, names.uniqueIdentifier, names.fullName,
              names.version, names.postScriptName, names.trademark})
            all += name.toUtf8() + "|";
        EXPECT_EQ(printedByFontTools("names = TTFont(sys.argv[1])[\"name\"].names\n"
                                     "for i in range(8):\n"
                                     "  text = next((str(n) for n in names if n.nameID == i), \"\")\n"
                                     "  sys.stdout.buffer.write((text + \"|\").encode())",
                                     path),
                  all);
    }
}

TEST(FontFiles, FacesAreThoseThatFontconfigScans) {
    const TemporaryFolder folder;
    const std::string collection = folder.path / "three.ttc";
    // Joins three files into one collection; the first argument is the file to write. The names of
    // a collection are those of its first font.
    printedByFontTools("c = TTCollection()\nc.fonts = [TTFont(f) for f in sys.argv[2:]]\nc.save(sys.argv[1])",
                       collection + " " + fileOfFamily("Liberation Sans") + " " +
                           fileOfFamily("Liberation Sans", 700) + " " + fileOfFamily("Liberation Mono"));
    EXPECT_EQ("Liberation Sans", FontFile::open(collection)->names().value().family.toUtf8());

    for (const std::string& path : {collection, variableFontFile}) {
        std::set<std::string> faces;
        for (const FontFaceInfo& face : FontFile::open(path)->faces())
            faces.insert(face.styleName + " of " + std::to_string(face.faceIndex));
        std::set<std::string> scanned;
        std::istringstream lines(printedBy("fc-scan -f '%{index} %{style[0]}\\n' " + path));
        for (std::string line; std::getline(lines, line);) {
            // fc-scan puts the number of a named instance above the low 16 bits, so the mask
            // leaves the face number alone; 0x90000 becomes 0. Lines without a style are left out,
            // as they describe no single face.
            const std::string style = line.substr(line.find(' ') + 1);
            if (!style.empty()) scanned.insert(style + " of " + std::to_string(std::stoul(line) & 0xFFFF));
        }
        // Two empty sets would be equal too, so at least three faces are demanded first.
        EXPECT_GE(faces.size(), 3u);
        EXPECT_EQ(scanned, faces);
    }
}

} // namespace
