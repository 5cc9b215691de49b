/*
 * Checks how archives are signed, replaced and recognised, and which bytes each field takes in the
 * different versions. The fixture's store() and load() work on a file in a temporary folder, while
 * expectForm() and the table test write and read in memory. The signature key is an application
 * setting shared by both directions, so a file loads only under the key it was stored with.
 */
#include "ecu/archive/qin_archive.h"

#include <cstdlib>
#include <fstream>

#include <gtest/gtest.h>

#include "ecu/archive/qin_archive_errors.h"
#include "framework/models/settings.h"
#include "setup/sensors/function_table.h"
#include "support/damaged_input.h"
#include "support/temporary_folder.h"

using namespace quorcom;
using namespace std::string_literals;
using enum QinVersion;
using quor::String;
using quor::TaggedNumber;

namespace {

class QinArchives : public testing::Test {
  protected:
    // The setting outlives the test, and a key left behind would sign the files of the next one.
    ~QinArchives() override { quor::appSettings().removeValue(QinArchive::signatureKeySetting); }

    void store(const std::string& body, bool closes = true) const {
        QinArchive archive(path, QinArchive::Mode::Store);
        archive.writeHeader();
        archive.write(body);
        // Without close() the archive is destroyed with its content unsaved, which one test needs.
        if (closes) archive.close();
    }
    std::string load(QinArchive::Mode mode = QinArchive::Mode::Load) const {
        QinArchive archive(path, mode);
        archive.readHeader();
        // The text is copied, because the archive that holds it ends with this function.
        return std::string(archive.contents().substr(archive.position()));
    }

    const TemporaryFolder folder;
    // Uses folder, which must therefore be declared before it.
    const std::string path = (folder.path / "unit.qin").string();
};

/// Checks that a field is written as these bytes, and that reading them gives the expected value.
template <class Field, class Serializer>
void expectForm(QinVersion version, Field field, const std::string& bytes, const Field& expected,
                Serializer serialize) {
    // One archive is empty and gets written, the other starts with the bytes and is read.
    QinArchive written(version), archive(bytes, version);
    // The serializer takes the field by reference in both directions, so writing must be shown to
    // leave it unchanged. What is read may differ from it, as older forms drop or cut parts.
    const Field before = field;
    serialize(written, field);
    EXPECT_EQ(written.contents(), bytes);
    EXPECT_TRUE(field == before);
    Field read{};
    serialize(archive, read);
    EXPECT_TRUE(read == expected);
    // Reading must use up exactly these bytes, or the next field would start at the wrong place.
    EXPECT_EQ(archive.position(), bytes.size());
}

} // namespace

TEST_F(QinArchives, AreSignedAsOpensslDoesIt) {
    store("the body");
    // The file holds a header of 64 bytes, a signature of 32 and then the body. tail counts from
    // 1, so +97 skips the first 96 bytes. The HMAC of header and body is compared with the 32
    // bytes at offset 64, and the command's status is that of cmp.
    const std::string command =
        "cd '" + folder.path.string() +
        "' && { head -c 64 unit.qin; tail -c +97 unit.qin; } | "
        "openssl dgst -sha256 -mac HMAC -macopt hexkey:7c1e5ab9d04f83266be2917a3dc8f045 -binary | cmp -n 32 "
        "-i 0:64 - unit.qin";
    EXPECT_EQ(std::system(command.c_str()), 0);
    EXPECT_EQ(load(), "the body");
    EXPECT_EQ(QinArchive(path, QinArchive::Mode::Load).readRawHeader(),
              "QUOR INI File V3.35" + std::string(45, ' '));

    // The file was signed with the former key, so it is refused until it is stored again.
    quor::appSettings().setValue(QinArchive::signatureKeySetting, String(std::string(32, '1')));
    EXPECT_THROW(load(), QinArchiveSignatureException);
    store("another");
    EXPECT_EQ(load(), "another");
    std::ofstream(path, std::ios::app) << '!';
    EXPECT_THROW(load(), QinArchiveSignatureException);
    // This mode reads the body although the signature no longer fits.
    EXPECT_EQ(load(QinArchive::Mode::LoadIdentity), "another!");
}

TEST_F(QinArchives, ReplaceTheirFileOnlyWhenClosed) {
    store("whole");
    store("half", false);
    EXPECT_EQ(load(), "whole");
    // The path leads through a regular file, so nothing can be created there.
    EXPECT_THROW(QinArchive(path + "/below", QinArchive::Mode::Store).close(), quor::Exception);
}

TEST_F(QinArchives, KnowTheirVersions) {
    // From version 3 on, the number is the minor version plus one: V3.09 gives 10. Unknown
    // versions such as V3.14 give -1, and a trailing space does no harm.
    const std::pair<const char*, int> cases[] = {{"QUOR INI File V2.00", 0},
                                                 {"QUOR INI File V3.09 ", 10},
                                                 {"QUOR INI File V3.13", 14},
                                                 {"QUOR INI File V3.14", -1},
                                                 {"QUOR INI File V3.15", 16},
                                                 {"QUOR INI File V3.35", 36},
                                                 {"QUOR INI File V4.00", -1},
                                                 {"VELMORA5", -2},
                                                 {"", -1}};
    for (const auto& [header, number] : cases) EXPECT_EQ(int(qinVersionFromHeader(header)), number) << header;
}

TEST_F(QinArchives, HoldFieldsInTheFormsOfTheirVersion) {
    const auto plain = [](QinArchive& archive, auto& field) { archive.serialize(field); };
    // Text has a length of four bytes, lowest first. From V3_23 it counts UTF-8 bytes, two for
    // this letter. Before that it counts characters, and a byte after it tells whether each takes
    // one byte or two. Literals with zero bytes need the s suffix, or they would end at the first
    // zero.
    expectForm<String>(V3_23, "Ö", "\2\0\0\0\xC3\x96"s, "Ö", plain);
    expectForm<String>(V3_22, "Ö", "\1\0\0\0\0\xD6"s, "Ö", plain);
    // The old form keeps six characters of the name and drops the second text. The literal is
    // split because C, D, E and F would otherwise be read as part of the hex number.
    expectForm<quor::units::UnitID>(V3_22, {"°CDEFGH", "heat"},
                                    "\xF8"
                                    "CDEFG",
                                    {"°CDEFG"}, plain);
    expectForm<quor::units::UnitID>(V3_24, {"a", "b"}, "\1\0\0\0a\1\0\0\0b"s, {"a", "b"}, plain);
    expectForm<String>(V3_35, "°", "\xB0\0\0"s, "°",
                       [](QinArchive& archive, String& text) { archive.serializeFixedText(text, 3); });
    expectForm<DataRef>(V3_15, {0x1234, 2}, "\x12\0\x34\0\1\0\1\0\1\0"s, {0x1234, 2}, plain);
    // The third number is stored only from V3_32 on, so here it is lost.
    expectForm<DataRef>(V3_31, {1, 4, 2}, "\1\0\0\0\4\0\0\0"s, {1, 4}, plain);
    expectForm<DataRef>(V3_32, {1, 4, 2}, "\1\0\0\0\4\0\0\0\2\0"s, {1, 4, 2}, plain);
    expectForm<std::vector<int16_t>>(V3_35, {-2}, "\1\0\0\0\xFE\xFF"s, {-2}, plain);
    expectForm<TaggedNumber>(V3_35, int16_t(-2), "\x82\0\xFE\xFF"s, -2,
                             std::mem_fn(&QinArchive::serializeFull));
    // The fraction is cut off towards zero, so -2.9 becomes -2.
    expectForm<TaggedNumber>(V3_35, -2.9, "\xFE\xFF\xFF\xFF", -2, std::mem_fn(&QinArchive::serializeAsInt32));
    // Only the lower 32 bits are stored, which leaves 1 of 0x100000001.
    expectForm<uint64_t>(V3_29, 0x100000001, "\1\0\0\0"s, 1, std::mem_fn(&QinArchive::serializeBitmask));

    String wide;
    QinArchive("\1\0\0\0\1\xAC\x20"s, V3_22).serialize(wide);
    EXPECT_EQ(wide, "€");
    DataRef large{0, 4};
    EXPECT_THROW(QinArchive(V3_15).serialize(large), quor::ArchiveException);
    std::vector<String> texts;
    // The count is far larger than the data, so reading must fail before room is reserved for it.
    EXPECT_THROW(QinArchive("\xFF\xFF\xFF\xFF"s).serialize(texts), quor::ArchiveReadFailException);
    EXPECT_EQ(texts.capacity(), 0U);
}

TEST_F(QinArchives, HoldFunctionTables) {
    FunctionTable table;
    table.points = {{-3, 0.5}, {uint8_t(9), 12.5f}};
    table.updateRanges();
    table.errorText = "Broken";
    for (const auto serialize : {&QinArchive::serializeQinBlock, &QinArchive::serializeQin})
        for (const QinVersion version : {V3_29, V3_30, V3_32, V3_33}) {
            QinArchive written(version);
            (written.*serialize)(table);
            FunctionTable read;
            const auto load = [&](const std::string& bytes) {
                (QinArchive(bytes, version).*serialize)(read);
            };
            load(std::string(written.contents()));
            // 3 lies halfway between the points at -3 and 9, so the result is halfway between 0.5
            // and 12.5.
            EXPECT_EQ(read.lookup(3).toDouble(), 6.5);
            EXPECT_EQ(read.rawMinimum.toDouble(), -3);
            EXPECT_EQ(read.realMaximum.toDouble(), 12.5);
            // The error text comes back only through serializeQin, and only from V3_32 on.
            EXPECT_EQ(!read.errorText.empty(), serialize == &QinArchive::serializeQin && version >= V3_32);
            // Reads damaged bytes into the same table, so the checks of its values have to come
            // first.
            EXPECT_TRUE(survivesDamage(written.contents(), load, 100));
        }
}
