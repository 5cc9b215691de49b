/*
 * Runs the Python sample from the documentation page on files saved here, and compares its output
 * with what was stored. The helper cuts the sample out of the page and can append a script that
 * works on the sample's `root`. One test reads the channel names of a setup, the other a value for
 * a wide range of value ids. A change to the file format therefore needs a matching change to the
 * page.
 */
#include <gmock/gmock.h>

#include "ecu/python.h"
#include "setup/model/setup_group.h"
#include "setup/store/session.h"
#include "setup/store/store_items.h"
#include "support/new_setup.h"

// Somebody who reads setups without this program has only docs/setup_files.md. So the page's sample must
// work.

namespace {

/// Returns the lines that the page's sample prints for a file, followed by those of another script. The
/// script finds the file's root in `root`.
std::vector<std::string> readByThePage(const std::filesystem::path& file, const std::string& script = {}) {
    // Takes the first Python block of the page only; later ones are ignored.
    std::ifstream page(SETUP_FILES_PAGE);
    std::string sample, line;
    while (std::getline(page, line) && line != "```python") continue;
    while (std::getline(page, line) && line != "```") sample += line + '\n';
    // The sample gets the file like an argument on the command line. The path is put between
    // single quotes, so it must contain neither quotes nor backslashes.
    return linesOfPython("import sys\nsys.argv.append('" + file.string() + "')\n" + sample + script);
}

TEST(SetupFilesPage, NamesTheChannelsOfASetup) {
    NewSetup made;
    made.add(ChannelKind::Scalar, "Öl");
    const TemporaryFolder folder;
    const auto file = folder.path / "new.jw24.qvn";
    made.setup->saveCopy(quor::String(file.string()));
    std::vector<std::string> names;
    for (const auto& channel : made.info->getGroup(TID_OUTPUT)->items())
        names.push_back(channel->getUtf8String(VID_NAME));
    EXPECT_THAT(names, testing::Contains("Öl"));
    EXPECT_EQ(readByThePage(file), names);
}

TEST(SetupFilesPage, TellsHowEachValueIsStored) {
    const Velmora5::Session store;
    const VM5_ItemHandle channel =
        Velmora5::appendItem(Velmora5::appendItem(store.root(), EQUIP_JW24), TID_OUTPUT);
    std::vector<std::string> expected;
    // Tries each id below 1200 and each one near a multiple of 500, and otherwise every seventh:
    // 1200 is followed by 1207.
    for (uint16_t vid = 1000; vid < 14'000; vid += vid < 1200 || vid % 500 > 490 || vid % 500 < 15 ? 1 : 7) {
        constexpr uint16_t unknown = 0, number = 5, data = 9;
        const uint16_t type = VM5_vidType(vid);
        std::string text = "Öl " + std::to_string(vid);
        if (type == unknown || vid == VID_DATA_SIZE) continue;
        if (VM5_isVariableSize(vid) || VM5_isLongVariableSize(vid)) {
            VM5_setUtf8(channel, vid, text.c_str());
        } else if (type == data) {
            const VM5_FileParams source{VM5_FILE_MEMORY, 4, "data", nullptr, nullptr};
            VM5_insertData(channel, &source, 0);
            // Inserting data stores its size as a value too, so one insertion gives two lines.
            expected.push_back(std::to_string(VID_DATA_SIZE) + " 4");
            text = "b'data'";
        } else if (type == number) {
            const double value = vid + 0.5;
            VM5_setValue(channel, vid, &value, sizeof value);
            text = std::to_string(vid) + ".5";
        } else {
            // Only the low bytes that fit the value are kept. For id 2000, 16 bits give 4096 +
            // 2000 = 6096, and 8 bits give 208. The mask isn't used for 64 bits, as a shift by the
            // full width is undefined.
            const uint64_t bytes = 0x7060504030201000u + vid, bits = 8 * VM5_vidSize(vid, 0);
            VM5_setValue(channel, vid, &bytes, sizeof bytes);
            text = std::to_string(bits == 64 ? bytes : bytes & ((uint64_t{1} << bits) - 1));
        }
        expected.push_back(std::to_string(vid) + ' ' + text);
    }
    const TemporaryFolder folder;
    const auto file = folder.path / "all.qvn";
    ASSERT_EQ(store.saveFile(quor::String(file.string())), 0u);
    std::vector<std::string> read = readByThePage(file, R"(
for number, value in root[23][0][107][0].items():
    print(number, value)
)");
    // Stops here if nothing was printed, since erasing from an empty vector is undefined.
    ASSERT_FALSE(read.empty());
    read.erase(read.begin()); // the channel's name
    EXPECT_THAT(read, testing::UnorderedElementsAreArray(expected));
}

} // namespace
