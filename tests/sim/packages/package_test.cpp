/*
 * Checks which model packages loadPackage accepts and which messages it gives for the others. Most
 * tests take a valid TestPackage, change one thing, write it as an archive to the fixture's `file`
 * and load it from there. TestPackage recomputes sizes and checksums around the change, so the
 * messages concern the change itself and not a stale sum. The test of the image bytes skips the
 * archive and hands a package in memory to checkFirmware.
 */
#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "framework/serial/json/json_value.h"
#include "framework/services/files.h"
#include "sim/packages/test_package.h"
#include "support/damaged_input.h"

using namespace JwModelPackageLocal;
using quor::parsers::ListReporter;
using testing::HasSubstr;

namespace {

class ModelPackages : public testing::Test {
  protected:
    // With no messages given, the package has to load. Otherwise it has to be refused with as many
    // messages as there are parts.
    struct Case {
        TestPackage package;
        /// A part of each expected message, in the order of the messages.
        std::vector<std::string> messages{};
    };

    static void expectMessages(const quor::String& path, const std::vector<std::string>& parts) {
        ListReporter reporter;
        // A package comes back exactly when nothing is reported, so an empty list of parts also
        // demands success.
        EXPECT_EQ(loadPackage(path, reporter).has_value(), parts.empty());
        // The counts must agree before the loop indexes both lists. A failure here leaves only
        // this function, so expectAll still goes on to its next case.
        ASSERT_EQ(reporter.messages().size(), parts.size())
            << testing::PrintToString(parts) << reportOf(reporter);
        for (size_t index = 0; index < parts.size(); ++index)
            EXPECT_THAT(reporter.messages()[index].text, HasSubstr(parts[index]));
    }
    void expectAll(std::initializer_list<Case> cases) {
        // The cases share one path. This works because write() replaces the archive of the case
        // before.
        for (const Case& each : cases) expectMessages(each.package.write(file), each.messages);
    }
    // Changes only the received DBC text. The IPC hash in the image and the manifest follows it,
    // so no hash mismatch hides the message about the frame.
    static TestPackage receiving(const std::string& frames) { return {.rx = frames}; }

    // Must stay declared before `file`, whose initializer reads its path.
    const TemporaryFolder folder;
    const std::filesystem::path file = folder.path / "model.jwxmodel";
};

TEST_F(ModelPackages, LoadWithTheSumsThatOtherToolsGive) {
    const TestPackage made{.fields = {{"protected", "true"}}};
    const Package package = loadPackage(made.write(file));
    EXPECT_EQ(package.name, "Traction");
    EXPECT_EQ(package.firmware, made.image());
    EXPECT_TRUE(package.isProtected);
    EXPECT_EQ(package.sourceFile, file.string());
    const std::string there = "cd " + folder.path.string() + " && ";
    // Repeats the IPC hash with standard tools: the SHA-1 of each DBC file as 40 hex digits,
    // sorted bytewise, joined without line ends and hashed again. The final head drops the file
    // name and line end that sha1sum prints, so that the texts can be equal.
    EXPECT_EQ(printedBy(there + "python3 -m zipfile -e model.jwxmodel . && sha1sum ipc/* | cut -c1-40 | "
                                "LC_ALL=C sort | tr -d '\\n' | sha1sum | head -c40"),
              package.ipcHash->toUtf8());
    // The image holds its own CRC at 0x414, so the sum is taken with those four bytes as zeros and
    // then compared with them in little-endian order. Using zlib here keeps the check independent
    // of quor::zipCrc, with which TestPackage fills the field.
    EXPECT_EQ(
        printedBy(
            there +
            "python3 -c \"import zlib; b = open('model.bin', 'rb').read(); "
            "print(zlib.crc32(b[:0x414] + bytes(4) + b[0x418:]).to_bytes(4, 'little') == b[0x414:0x418])\""),
        "True\n");
    // Descriptor 1 is the default and was loaded above; these are the other kinds, and they have
    // to load without a message.
    for (const uint32_t descriptor : {2, 3, 4}) expectAll({{{.descriptor = descriptor}}});
}

TEST_F(ModelPackages, HoldTheirEntriesAgainstTheLimits) {
    TestPackage crowded, large;
    // With the manifest, the image and two DBC files, 253 more files make 257 entries.
    for (int number = 0; number < 253; ++number) crowded.files["f" + std::to_string(number)] = "x";
    std::string padded = TestPackage().manifest();
    // Spaces after the JSON text keep it valid, so only the size differs between the manifest of
    // 65536 bytes that loads and the one of 65537 that does not.
    padded.resize(65536, ' ');
    // Some faults give two messages, because an entry that is turned down is then also missing or
    // unreferenced. MODEL.bin differs from model.bin only in case and counts as its duplicate. An
    // empty text for model.bin leaves the entry out of the archive.
    expectAll({
        {crowded, {"has 257 entries"}},
        {{.files = {{"manifest.json", padded}}}},
        {{.files = {{"manifest.json", padded + " "}}},
         {"contains 65537 bytes", "'manifest.json' has no readable entry"}},
        {{.files = {{"manifest.json", "[1]"}}}, {"Cannot parse manifest.json"}},
        {{.files = {{"big", std::string((1 << 20) + 1, 'x')}}}, {"expands to 1048577 bytes"}},
        {{.files = {{"MODEL.bin", "x"}}}, {"is duplicated", "'MODEL.bin' is not referenced"}},
        {{.files = {{"a/b c", "x"}}}, {"unsupported character in 'b c'"}},
        {{.files = {{"c:d", "x"}}}, {"is invalid (3 bytes)"}},
        {{.files = {{"model.bin", ""}}}, {"'model.bin' has no readable entry"}},
        {{.fields = {{"firmware", R"("../model.bin")"}}}, {"'..' path component", "is not referenced"}},
    });
    // Without -D, zip adds an entry for the folder itself, which is refused.
    expectMessages(TestPackage().write(file, ""), {"'ipc/' is invalid"});
    expectMessages(folder.path.string(), {"Cannot open JWX Model archive"});

    // An entry of 1048576 bytes is one byte smaller than 'big' above, but 17 of them come to
    // 17825792 bytes.
    for (int number = 0; number < 17; ++number)
        large.files["f" + std::to_string(number)] = std::string(1 << 20, 'x');
    ListReporter reporter;
    loadPackage(large.write(file), reporter);
    EXPECT_THAT(reportOf(reporter), HasSubstr("expands to 1048576 bytes, with"));

    // The option -0 stores the entries uncompressed, so the image's first header word, 0x494C444D,
    // can be found in the archive as the bytes "MDLI". Changing one of them after packing leaves
    // the entry's recorded checksum stale. The -D has to be repeated, as the argument replaces the
    // default options.
    std::string stored = quor::readFileBytes(TestPackage().write(file, "-D -0"));
    stored[stored.find("MDLI")] = 'X';
    quor::writeFileBytes(file.string(), stored);
    expectMessages(file.string(), {"'model.bin' has checksum", "has no readable entry"});
}

TEST_F(ModelPackages, HaveAManifestOfKnownFields) {
    // Gives a JSON list that names the same file `count` times; the count must be at least 1.
    const auto repeated = [](int count) {
        std::string list = R"(["ipc/rx.dbc")";
        while (--count > 0) list += R"(,"ipc/rx.dbc")";
        return list + "]";
    };
    // Field values go into the manifest as raw JSON, which lets the value of 'name' smuggle in a
    // second 'name'. 4294967297 is 2^32 + 1 and would pass as the expected 1 if it were cut to 32
    // bits. A file named 254 times still loads with the hash of a single mention, yet each mention
    // counts towards the total size: 17 times a little over 1000000 bytes exceeds 16777216, while
    // 16 times would not.
    expectAll({
        {{.fields = {{"version", "2.0"}}},
         {"'version' is missing or is not an integer", "version 0 is unsupported"}},
        {{.fields = {{"ipc_abi", "4294967297"}}}, {"is not an integer", "'ipc_abi' is 0; expected 1"}},
        {{.fields = {{"calibration", "null"}}}, {"are incompatible with version 2"}},
        {{.fields = {{"Name", "1"}, {"protected", R"("true")"}}}, {"'Name' is unknown", "is not a boolean"}},
        {{.fields = {{"name", R"("a","name":"b")"}}}, {"'name' is unknown or duplicated"}},
        {{.fields = {{"name", '"' + std::string(1025, 'n') + '"'}}}, {"1025 UTF-8 bytes"}},
        {{.tx = "", .fields = {{"tx", ""}}}, {"'tx' is missing or is not an array"}},
        {{.tx = "", .fields = {{"tx", "[1]"}}}, {"'tx' reference 1 is not a path"}},
        {{.tx = "", .fields = {{"rx", repeated(254)}}}},
        {{.tx = "", .fields = {{"rx", repeated(255)}}}, {"reference 255 ('ipc/rx.dbc') exceeds"}},
        {{.rx = TestPackage().rx + std::string(1'000'000, '\n'), .tx = "", .fields = {{"rx", repeated(17)}}},
         {"exceeding the 16777216-byte limit"}},
    });
    try {
        // This overload takes no reporter and throws instead, with all messages in one text.
        loadPackage(TestPackage{.fields = {{"a", "1"}, {"b", "1"}}}.write(file));
        FAIL();
    } catch (const quor::Exception& error) {
        // An empty line parts the messages, and each starts with the archive's path and the
        // entry's name. Field 'a' comes first.
        EXPECT_THAT(error.message().toUtf8(),
                    HasSubstr("once.\n\n" + file.string() + "/manifest.json: Manifest field 'b'"));
    }
}

TEST_F(ModelPackages, HaveAnImageThatFitsTheProcessorAndTheManifest) {
    // The words are written before the image's CRC is computed, so a changed word is not reported
    // as a CRC error. The entry 0x1FFE0501 means offset 0x500 with the low bit set, and its two
    // bytes make 1282 the smallest size; with the entry 0x1FFE0503 the same image ends too early.
    // The calibrated entry at 0x540 needs 1346 bytes in the same way. The offset 0xFFFFFFFE plus 4
    // would wrap to 2 in 32 bits, so it must not pass as being inside the image.
    expectAll({
        {{.size = 1281}, {"Firmware contains 1281 bytes"}},
        {{.size = 131073}, {"Firmware contains 131073 bytes"}},
        {{.size = 1282}},
        {{.size = 1282, .words = {{4, 0x1FFE0503}}}, {"reset=0x1FFE0503"}},
        {{.words = {{4, 0x1FFE0500}}}, {"vectors are invalid"}},
        {{.words = {{0, 0x20000000}}}, {"stack=0x20000000"}},
        {{.words = {{0, 0x20001004}}}, {"vectors are invalid"}},
        {{.words = {{0x400, 1}}},
         {"offset 0x00000400 is 0x00000001; expected 0x494C444D for manifest version 2"}},
        {{.words = {{0x404, 2}}}, {"is 2, incompatible with manifest version 2"}},
        {{.words = {{0x410, 5}}}, {"declares 5 bytes"}},
        {{.epk = std::string(64, 'e')}, {"Firmware EPK at offsets"}},
        {{.words = {{0x430, 'x'}}}, {"Firmware EPK at offsets", "does not match firmware EPK 'build 1x'"}},
        {{.words = {{0x478, 0x4142}, {0x4F0, 1}}}, {"offset 0x00000478 is 66 instead"}},
        {{.descriptor = 3, .words = {{0x478, 0}, {0x4B8, 1}}}, {"station name", "offset 0x000004B8"}},
        {{.files = {{"ipc/rx.dbc", TestPackage().rx + "\n"}}}, {"IPC DBC hash mismatch"}},
        {{.descriptor = 2, .size = 1345}, {"vectors are invalid", "at least 1346"}},
        {{.descriptor = 2, .words = {{4, 0x1FFE0521}}}, {"entry 0x1FFE0520 precedes"}},
        {{.descriptor = 2, .words = {{0x510, 0}}}, {"is all zero", "'calibration.layout_id'"}},
        {{.descriptor = 2, .words = {{0x530, 0xFFFFFFFE}}},
         {"offset 4294967294 with size 4 do not fit", "'calibration.defaults_offset'"}},
        {{.descriptor = 2, .words = {{0x544, 1}}}, {"Calibration defaults CRC"}},
        {{.descriptor = 4, .fields = {{"calibration", ""}}}, {"requires a 'calibration' object"}},
    });
}

TEST_F(ModelPackages, AreRefusedWithAnyByteOfTheImageChanged) {
    // Descriptor 4 has both the station name and the calibration block, so their bytes are changed
    // too.
    const TestPackage made{.descriptor = 4};
    const quor::JsonObject manifest = quor::JsonValue::parse(made.manifest()).object;
    // Working in memory spares packing an archive for each of the 1536 bytes.
    Package package = made.inMemory();
    for (char& byte : package.firmware) {
        // Flips the highest and the lowest bit. CRC-32 detects any such error within 32 bits, and
        // a change to the stored CRC itself makes the comparison fail.
        byte ^= char(0x81);
        ListReporter reporter;
        runValidationStep(reporter, {}, [&](Diagnostics& each) { checkFirmware(package, manifest, each); });
        // Stops at the first byte that goes unnoticed and prints its offset.
        ASSERT_THAT(reportOf(reporter), HasSubstr("Firmware CRC is")) << &byte - package.firmware.data();
        // Undoes the change, so that one byte at a time is wrong.
        byte ^= char(0x81);
    }
}

TEST_F(ModelPackages, HaveFramesThatCanBeSent) {
    const std::string a = " SG_ A : 0|8@1+ (1,0) [0|0] \"\" X\n", b = " SG_ B : 0|8@1+ (1,0) [0|0] \"\" X\n";
    // Bits 184 to 191 are the last byte of a 24-byte payload, which is what DLC 12 stands for in
    // CAN FD.
    const std::string inLastOf24 = " SG_ A : 184|8@1+ (1,0) [0|0] \"\" X\n";
    // Bits 504 to 511 are the last byte of a 64-byte payload, the longest in CAN FD.
    const std::string last = " SG_ A : 504|8@1+ (1,0) [0|0] \"\" X\n";
    // Defines the frame formats but assigns none, and a frame is then held to the classic maximum
    // of 8.
    const std::string classic = "BA_DEF_ BO_ \"VFrameFormat\" ENUM \"StandardCAN\",\"StandardCAN_FD\";\n";
    // The value 1 is the index of StandardCAN_FD in the list, and it applies to frame 1 alone.
    const std::string fd = classic + "BA_ \"VFrameFormat\" BO_ 1 1;\n";
    // The number after an FD frame's name may be a DLC or a byte count. Alone, 12 is read as a DLC
    // and gives 24 bytes; beside a frame of 64, which can only be a byte count, it means 12 bytes,
    // so bit 184 lies beyond 96 bits. 2147483904 is 256 with bit 31 set, an extended ID that does
    // not clash with the standard 256. The big-endian signal 7|16 runs from bit 7 to 0 and on from
    // 15 to 8, so it leaves a one-byte payload.
    expectAll({
        {receiving("VERSION \"\"\n"), {"contains no CAN frames"}},
        {receiving("BO_ 1 F: 70000 X\n"), {"cannot be parsed"}},
        {receiving("BO_ 1 F: 8 X\n" + a + " SG_ B : 8|8@1+ (0.0"), {"cannot be parsed"}},
        {receiving("BO_ 2048 F: 8 X\n" + a), {"frame 'F' (CAN ID 0x00000800, standard) has an out-of-range"}},
        {receiving("BO_ 256 F: 8 X\n" + a + "BO_ 2147483904 G: 8 X\n" + b)},
        {receiving("BO_ 1 F: 8 X\n" + a + "BO_ 1 G: 8 X\n"),
         {"already defined by ipc/rx.dbc: frame 'F'", "has no signals"}},
        {receiving("BO_ 1 F: 9 X\n" + a + a + classic), {"uses DLC 9; the maximum is 8"}},
        {receiving("BO_ 1 F: 15 X\n" + last + fd)},
        {receiving("BO_ 1 F: 64 X\n" + last + fd)},
        {receiving("BO_ 1 F: 17 X\n" + a + fd), {"the maximum is 15"}},
        {receiving("BO_ 1 F: 12 X\n" + inLastOf24 + fd)},
        {receiving("BO_ 1 F: 12 X\n" + inLastOf24 + "BO_ 2 G: 64 X\n" + b + fd +
                   "BA_ \"VFrameFormat\" BO_ 2 1;\n"),
         {"beyond the 96-bit payload"}},
        {receiving("BO_ 1 F: 8 X\n" + a + " SG_ a : 8|65@1+ (1,0) [0|0] \"\" X\n"),
         {"duplicates a signal name", "has bit length 65"}},
        {receiving("BO_ 1 F: 1 X\n SG_ A : 7|16@0+ (1,0) [0|0] \"\" X\n"),
         {"reaches bit 15 beyond the 8-bit payload"}},
        {receiving("BO_ 1 F: 8 X\n" + a + "SIG_VALTYPE_ 1 A : 1;\n"), {"uses 8 bits"}},
    });
}

TEST_F(ModelPackages, SurviveDamage) {
    const TestPackage made{.descriptor = 4};
    EXPECT_TRUE(survivesDamage(quor::readFileBytes(made.write(file)), [&](const std::string& bytes) {
        // The temporary stream closes at the end of this statement, so the bytes are on disk
        // before the package is loaded.
        std::ofstream(file, std::ios::binary) << bytes;
        loadPackage(file.string());
    }));
    // Damage to the whole archive tends to be caught by the entries' checksums. Here the damaged
    // manifest is packed anew, so its text gets as far as the parser.
    EXPECT_TRUE(survivesDamage(
        made.manifest(),
        [&](const std::string& text) {
            loadPackage(TestPackage{.descriptor = 4, .files = {{"manifest.json", text}}}.write(file));
        },
        60));
}

} // namespace
