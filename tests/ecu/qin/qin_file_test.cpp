#include "ecu/qin/qin_file.h"

#include <sstream>

#include <gmock/gmock.h>

#include "ecu/archive/qin_archive.h"
#include "ecu/archive/qin_archive_errors.h"
#include "ecu/model/category.h"
#include "ecu/model/data_stream.h"
#include "ecu/model/log_map.h"
#include "ecu/model/map.h"
#include "ecu/model/parameter.h"
#include "ecu/model/parameter_table.h"
#include "ecu/model/profile.h"
#include "ecu/model/region.h"
#include "ecu/model/table.h"
#include "ecu/model/test_definition.h"
#include "ecu/python.h"
#include "framework/services/files.h"
#include "framework/units/unit_system.h"
#include "setup/sensors/function_table.h"
#include "support/damaged_input.h"
#include "support/thrown_message.h"

using namespace quorcom;
using enum QinVersion;
using testing::Contains;
using testing::IsSupersetOf;

namespace {

/// Writes the same definition in every version, with everything that the version can hold. `v` is n for
/// version 3.n, and -1 for 2.00.
constexpr const char* definitionWriter = R"py(
import hmac, struct
def p(form, *values): return struct.pack('<' + form, *values)
def fixed(text, size): return text.encode('cp437').ljust(size, b'\0')
def string(text): return p('I', len(text.encode())) + text.encode() if v >= 23 else p('IB', len(text), 0) + text.encode('cp1252')
def legacy(text, size): return string(text) if v >= 23 else fixed(text, size)
def strings(*texts): return p('I', len(texts)) + b''.join(map(string, texts))
def units(text): return legacy(text, 6) + since(24, string(''))
def since(first, data): return data if v >= first else b''
def at(address, size=1): return p('II', address, size) + since(32, p('H', 0)) if v >= 16 else p('5H', address >> 8, address & 255, size == 2, 1, 1)
def real(number): return p('Hd', 0x48, number)
none = p('H', 0)
def bounds(): return 4 * none if v >= 30 else 2 * p('ii', -2**31, 2**31 - 1)
def item(): return since(22, p('I', 0)) + since(23, string('')) + since(28, p('i', -1)) + since(32, 3 * string('') + p('I', 0))
def ecu_string(name, address, length):
    return (item() + string(name) + at(address) + p('BBIB', 0, 1, 0, 0) + strings() + (p('I', 0) if v < 32 else b'') + p('I', 0)
            + bounds() + since(27, b'\0') + since(30, b'\0') + since(32, bytes(7)) + p('H', length))
def base(name, unit, address, size, scale=1, offset=0, flags=(0, 0, 0, 0), radix=0, mask=0, curve=0, scalar=-1, reciprocal=0, enum=-1, code=0):
    data = legacy(name, 20) + units(unit) + at(address, size)
    data += real(scale) + real(offset) + none if v >= 30 else p('ff', scale, offset)
    data += p('4BH', *flags, radix) + p('Q' if v >= 30 else 'I', mask) + p('IB', 0, curve)
    data += real(0) + real(1) if v >= 30 else p('dd', 0, 1)
    data += p('hB', scalar, reciprocal) if v >= 7 else b'\1\1\1'
    if v < 9: return data
    data += p('h', enum) + fixed('#.#', 12) + p('B', code)
    if v < 16: return data.ljust(124, b'\x55')
    data += p('II', 1, 0) + since(17, b'\0' + strings('Old ' + name))
    data += since(21, (p('I', 1) + string('k') + string('v') if v >= 23 else strings('k')) + p('I', 0) + bounds())
    data += since(22, p('II', 1, 0)) + since(23, string('About ' + name)) + since(27, b'\0') + since(28, p('i', -1))
    return data + since(30, b'\0') + since(32, bytes(7)) + since(34, string('id') + 2 * string(''))
def axis(form, count, kind, first, second):
    return p(form + 'ffH', count, kind, first, second, 0) + since(27, p('hh', -1, -1)) + since(29, string('')) + since(32, p('I', 0))
def indexes(own, *axes): return b''.join(p('hH', each, 0x5555) for each in (own, *axes)) if v in (5, 6) else since(7, p('%dh' % len(axes), *axes))
def curve(): return p('H4i4f', 2, 0, 12, 0, 12, 0, 60, 0, 60)
def user_scalar(name, parent):
    terms = lambda number: number(2) + number(3) + p('Bi', 1, 0) + number(4) + number(5) + p('Bi', 1, -1) + p('i', parent)
    if v >= 30:
        return (string(name) + units('mph') + real(0.625) + real(1) + p('BB', 1, 1) + terms(real) + p('Bi', 0, -1) + string('')
                + since(33, b'\0' + item()))
    data = legacy(name, 20) + units('mph') + p('ff3B', 0.625, 1, v >= 15, 1, 0) + since(8, terms(lambda x: p('d', x)))
    return (data.ljust(207, b'\0') if 8 <= v < 16 else data) + since(27, p('i', -1)) + since(29, string(''))
def log_map():
    data = legacy('Lambda', 20) + p('5iddHHiHB4d', 0, 0, -5 if v < 15 else 0, 400, -1, 0, 0, 250 if v < 15 else 100, 25, 1, 10, 1, 1, 2, 3, 4)
    return data.ljust(227, b'\0') if v < 16 else data
def parameter_table():
    if v < 23: return fixed('Trims', 64) + p('ddH', 1, 2, 2) + p('I' if v >= 15 else 'H', 0) + p('HH', 0, 0)
    return (string('Trims') + p('IIddii', 0, 2, 1, 2, 0, -1) + units('') + since(27, p('ii', -1, -1)) + since(29, string(''))
            + since(32, p('I', 0)) + p('HHH', 2, 0, 0))
def later():
    data = since(31, p('II', 0, 0)) + at(0x10) + at(0x11) + at(0x12) + at(0x20) + since(26, at(0x13)) + p('H', 8)
    if v >= 26: data += b''.join(ecu_string('', address, 8) for address in (0x30, 0x60, 0x70, 0x40, 0x80, 0x90))
    else: data += at(0x30) + since(1, at(0x60) + at(0x70) + at(0x40) + p('H', 8))
    data += since(10, b'\1') + since(13, b'\1') + p('5H', 1, 1, 1, 1, 1) + since(5, p('H', 2)) + since(6, p('H', 1)) + since(9, p('H', 1))
    data += since(2, b'\1') + since(3, b'\1') + since(13, p('H', 1))
    if v >= 19: data += string('Region 1') + at(0x100) + at(0x1ff) + at(0x50) + p('II', 0, 0) + since(32, p('I', 0))
    else: data += p('H', 0x100) + fixed('Region 1', 20) + at(0x100) + at(0x50) + b'\0'
    data += since(5, user_scalar('Miles', 1) + user_scalar('Parent', -1))
    if v >= 18: data += string('') + p('I', 1) + string('On') + (p('Hi', 0x84, -4) + none + string('-') if v >= 32 else p('i', -4)) + since(33, item())
    else: data += since(9, p('HhH', 1, -4, 2) + b'On')
    if v >= 26: data += ecu_string('Serial', 0x180, 12)
    elif v >= 15: data += base('Serial', '', 0x180, 1, flags=(1, 0, 0, 0)) + p('H', 12)
    else: data += since(6, base('Serial', '', 0x180, 1, flags=(1, 0, 1, 0), enum=12) + (p('H', 12) if v < 9 else b''))
    data += base('Speed', 'km/h', 0x200, 2, 0.5, -10, (1, 0, 1, 1), scalar=0, code=1) + p('H', 1) + indexes(0) + since(12, b'\2')
    data += base('Limiter', '°C', 0x100, 1, flags=(0, 1, 0, 0), radix=1, mask=12, curve=1, enum=0, code=1) + indexes(-1) + since(2, curve())
    data += base('Warm up', '%', 0x110, 1, scalar=1, reciprocal=1) + axis('HH', 4, 0, 100, 50) + indexes(1, 0) + since(35, b'\1')
    data += base('Fuel', 'ms', 0x120, 2, scalar=0) + axis('II', 3, 0, 0, 1000) + axis('II', 2, 2, 0, 1) + p('IIIB', 5, 6, 0, 9) + indexes(0, 1, -3)
    data += since(3, base('Stream', '', 0x190, 2) + p('H', 16))
    data += since(8, b'\1' + b''.join(at(0xa0 + each) for each in range(6)) + b'\1' + log_map()) + since(13, parameter_table())
    data += since(15, p('QQ', 7, 8) + string('Profiles') + strings('Race')) + since(18, p('Q', 4096))
    data += since(22, p('I', 1) + item() + string('Fuelling') + string('All fuel') + p('i', -1))
    data += since(23, p('I', 1) + (string('CAN') + p('I', 2) + strings('500') + p('iII', 2, 8, 8) if v >= 24 else strings('CAN', '2', '500')))
    identity = '{"ModelVersion":[{"n":"a","v":"3"}],"Name":"TESTECU ","Version":"1.02 ","EPK":"x7"}'
    data += since(23, p('I', 2) + strings('UNSECURE_PAGES', '0x12', 'none', '20') + strings('IDENTITY', identity))
    xml = "<units><quantity id='boost' name='Boost'><unit id='b' name='Boosts' unit='b' m='1' c='0'/></quantity></units>"
    return data + since(24, p('iII', 1, 16, 2) + string('Extended')) + since(33, string(xml))
def first():
    def code(address, size=1): return struct.pack('>H', 0xc000 | (0x2000 if size == 2 else 0) | address)
    def record(name, unit, address, size, scale=1, offset=0, fixed_flag=0, flags=0, mask=0, link=0):
        return fixed(name, 20) + code(address, size) + fixed(unit, 5) + p('hh4B3x', int(scale * 256), offset, fixed_flag, flags, mask, link)
    def line(count, start, step): return p('Bhh25xh', count, start, step, 0)
    data = bytes(7) + code(0x10) + code(0x11) + code(0x12) + code(0x20) + code(0x50) + bytes(6) + code(0x40) + code(0x100) + bytes(20)
    data += code(0x30) + p('BBHHH', 1, 1, 1, 1, 0x100) + p('BB6x', 0, 2)
    data += record('Speed', 'km/h', 0x200, 2, 0.5, -10, 1, 6, link=1) + record('Limiter', '°C', 0x100, 1, flags=9, mask=12)
    data += record('Fuel', 'ms', 0x120, 2) + line(3, 0, 1000) + line(2, 0, 1) + p('4B5x', 9, 5, 6, 2)
    return data + record('Warm up', '%', 0x110, 1) + line(4, 100, 50) + bytes(6)
for v in [-1, *range(14), *range(15, 36)]:
    header = ('QUOR INI File V' + ('2.00' if v < 0 else '3.%02d' % v)).ljust(64).encode()
    body = fixed('TESTECU', 8) + b'1.02 ' + (first() if v < 0 else later())
    signature = hmac.digest(bytes.fromhex('7c1e5ab9d04f83266be2917a3dc8f045'), header + body, 'sha256')
    open('%d.qin' % (v + 1), 'wb').write(header + since(31, signature) + body)
)py";

std::vector<QinVersion> allVersions() {
    std::vector<QinVersion> versions;
    for (QinVersion version = V2_00; version != Unknown; version = nextQinVersion(version))
        versions.push_back(version);
    return versions;
}

const std::string& sampleOf(QinVersion version) {
    static const auto samples = [] {
        const TemporaryFolder folder;
        linesOfPython(definitionWriter, folder);
        std::map<QinVersion, std::string> files;
        for (const QinVersion each : allVersions())
            files[each] = quor::readFileBytes((folder.path / (std::to_string(int(each)) + ".qin")).string());
        return files;
    }();
    return samples.at(version);
}

quor::RefCountedGuardedPtr<Qin> read(const std::string& bytes) {
    QinArchive archive(bytes);
    return readQin(archive);
}

std::string written(Qin& qin, QinVersion version, quor::StringList* warnings = nullptr) {
    QinArchive archive(version);
    if (warnings) archive.warnings.connect([warnings](const String& text) { warnings->push_back(text); });
    writeQin(archive, qin);
    return std::string(archive.contents());
}

template <class... Parts>
std::string text(const Parts&... parts) {
    std::ostringstream stream;
    const char* separator = "";
    ((stream << std::exchange(separator, " ") << parts), ...);
    return stream.str();
}

std::string placeOf(const EcuObject& object) {
    return text(object.storage().dataRef.address, object.storage().dataRef.size);
}

std::string numbersOf(const ComType& object) {
    return text(object.name(), object.units.unit, placeOf(object), object.scaleValue(), object.offsetValue(),
                object.flags.readOnly, object.storage().isSigned, object.scaling().fraction,
                int(object.displayBase), object.bitMask());
}

std::string pointsOf(const Axis& axis) {
    const Axis::Settings& own = axis.settings();
    return text(own.size, own.axisFlags, own.start, own.step, own.tableOrParameterIndex);
}

template <class Item, class Definition>
auto& first(Definition& qin) {
    return *qin.template at<Item>(0);
}

template <class Item>
std::string countOf(const Qin& qin) {
    return text(qin.table(Item::itemKind).count());
}

/// `ask` returns a text about the sample definition: `told` from the version `first` on, and `before` for
/// older versions. A null isn't checked.
struct Fact {
    QinVersion first;
    const char *told, *before;
    std::string (*ask)(const Qin& qin);
};
#define ASK(...) [](const Qin& qin) { return text(__VA_ARGS__); }
const Fact facts[] = {
    {V2_00, "TESTECU  1.02 ", nullptr, ASK(qin.name, qin.version)},
    {V2_00, "16 1 17 1 18 1 32 1 8 48 1", nullptr,
     ASK(placeOf(qin.registers[0]), placeOf(qin.registers[1]), placeOf(qin.registers[2]),
         placeOf(qin.logBuffer), qin.logBuffer.sizeWord, placeOf(qin.fixedStrings[0]))},
    {V2_00, "Region 1 256 256 511 80", nullptr,
     ASK(first<Region>(qin).name(), first<Region>(qin).startRef.address, first<Region>(qin).regionSize,
         first<Region>(qin).endRef.address, first<Region>(qin).thirdRef.address)},
    {V2_00, "Speed km/h 512 2 0.5 -10 1 1 1 0 0 1", nullptr,
     ASK(numbersOf(first<Parameter>(qin)), first<Parameter>(qin).linkedMapIndex)},
    {V2_00, "Limiter °C 256 1 1 0 0 0 0 1 12", nullptr, ASK(numbersOf(first<Option>(qin)))},
    {V2_00, "Warm up % 272 1 1 0 0 0 0 0 0 4 0 100 50 0", nullptr,
     ASK(numbersOf(first<Table>(qin)), pointsOf(first<Table>(qin).axis()))},
    {V2_00, "Fuel ms 288 2 1 0 0 0 0 0 0 3 0 0 1000 0 2 2 0 1 0 5 6 9", nullptr,
     ASK(numbersOf(first<Map>(qin)), pointsOf(first<Map>(qin).axis(0)), pointsOf(first<Map>(qin).axis(1)),
         first<Map>(qin).mapWords[0], first<Map>(qin).mapWords[1], first<Map>(qin).mapCode())},
    {V3_01, "64 1 8 96 1 112 1", nullptr,
     ASK(placeOf(qin.fixedStrings[1]), qin.fixedStrings[1].length(), placeOf(qin.fixedStrings[2]),
         placeOf(qin.fixedStrings[3]))},
    {V3_02, "1", nullptr, ASK(qin.fuelMapFlag)},
    {V3_02, "1", "0", ASK(first<Option>(qin).getFunctionTable() != nullptr)},
    {V3_03, "16", "0", ASK(qin.dataStream() ? qin.dataStream()->sampleCount() : 0)},
    {V3_05, "0 1 0 0 1 -1", "-1 -1 -1 -1 -1 -1",
     ASK(first<Parameter>(qin).userScalarIndex(), first<Table>(qin).userScalarIndex(),
         first<Table>(qin).axis().settings().userScalarIndex, first<Map>(qin).userScalarIndex(),
         first<Map>(qin).axis(0).settings().userScalarIndex,
         first<Map>(qin).axis(1).settings().userScalarIndex)},
    {V3_05, "Miles mph 0.625 1 1 1", nullptr,
     ASK(first<UserScalar>(qin).name(), first<UserScalar>(qin).units.unit,
         first<UserScalar>(qin).settings().scale.constant.toDouble(),
         first<UserScalar>(qin).settings().offset.constant.toDouble(), first<UserScalar>(qin).isActive(),
         first<UserScalar>(qin).settings().fraction)},
    {V3_06, "Serial 384 1 12 1 0", nullptr,
     ASK(first<EcuString>(qin).name(), placeOf(first<EcuString>(qin)), first<EcuString>(qin).length(),
         first<EcuString>(qin).flags.readOnly, first<EcuString>(qin).storage().isSigned)},
    {V3_06, "2", "0", ASK(int(first<Parameter>(qin).parameterFlag))},
    {V3_07, "1", "0", ASK(first<Table>(qin).isReciprocal())},
    {V3_08, "0 2 3", nullptr,
     ASK(first<UserScalar>(qin).settings().scale.optionIndex,
         first<UserScalar>(qin).settings().scale.optionGain.toDouble(),
         first<UserScalar>(qin).settings().scale.optionOffset.toDouble())},
    {V3_08, "1 1", "0 0", ASK(qin.security.enabled, countOf<LogMap>(qin))},
    {V3_08, "165 1 Lambda 0 100 4", nullptr,
     ASK(placeOf(qin.security.characters[5]), first<LogMap>(qin).name(),
         first<LogMap>(qin).settings().removeTimeMs, first<LogMap>(qin).settings().siteAccuracyPercent,
         first<LogMap>(qin).settings().maxPercentChangeNeg)},
    {V3_09, "0 #.#", "-1 ", ASK(first<Option>(qin).getEnumerationIndex(), first<Option>(qin).formatText())},
    {V3_09, "On -4", nullptr,
     ASK(first<Enumeration>(qin).textAt(0), first<Enumeration>(qin).valueAt(0).toDouble())},
    {V3_10, "2", "1", ASK(qin.protocol.maxWriteSize)},
    {V3_11, "1", "-1", ASK(qin.at<UserScalar>(0) ? first<UserScalar>(qin).referenceIndex() : -1)},
    {V3_12, "1", "0", ASK(first<Option>(qin).isComCode(nullptr))},
    {V3_13, "1 1", "0 0", ASK(first<Parameter>(qin).isComCode(nullptr), countOf<ParameterTable>(qin))},
    {V3_13, "Trims 2 0 1 2 0", nullptr,
     ASK(first<ParameterTable>(qin).name(), pointsOf(first<ParameterTable>(qin).axis))},
    {V3_15, "7 8 Profiles Race", nullptr,
     ASK(qin.rangeValues[0], qin.rangeValues[1], qin.profileText, first<Profile>(qin).name())},
    {V3_17, "1", "0", ASK(qin.find<Map>("old fuel") != nullptr)},
    {V3_18, "4096", "0", ASK(qin.loggingSize)},
    {V3_22, "Fuelling All fuel", nullptr,
     ASK(first<Map>(qin).category(0)->name(), first<Category>(qin).categoryText)},
    {V3_23, "CAN 2 500 v About Fuel", nullptr,
     ASK(qin.connections.at(0).name, qin.connections[0].number, qin.connections[0].items.at(0),
         first<Map>(qin).attribute("k"), first<Map>(qin).description)},
    {V3_23, "TESTECU-1.02 SL-3 1 1 2", "TESTECU-1.02 0 0 0",
     ASK(qin.identity.displayName(), qin.isAddressUnsecured(0x12FF), qin.isAddressUnsecured(0x1400),
         qin.unsecurePages.size())},
    {V3_24, "1 16 Extended", "0 2 ", ASK(int(qin.protocol.type), qin.protocol.maxReadSize, qin.protocolText)},
    {V3_26, "1 8", "0 0",
     ASK(qin.registers[Qin::ProductId].storage().dataRef.address == 0x13, qin.fixedStrings[5].length())},
    {V3_33, "1", "0", ASK(qin.unitSystem->findQuantity("boost") != nullptr)},
    {V3_34, "id", "", ASK(first<Map>(qin).identifier)},
    {V3_35, "1", "0", ASK(first<Table>(qin).differenceDeposits)},
};
#undef ASK

void expectFacts(const Qin& qin, QinVersion version) {
    SCOPED_TRACE(*qinVersionName(version));
    EXPECT_EQ(qin.formatVersion, version);
    for (const Fact& fact : facts) {
        if (const char* const expected = version >= fact.first ? fact.told : fact.before) {
            EXPECT_EQ(fact.ask(qin), expected);
        }
    }
}

std::string withHeader(std::string header) {
    header.resize(200, ' ');
    return header;
}

} // namespace

TEST(QinFile, AllVersionsLoadAlike) {
    ASSERT_EQ(allVersions().size(), 36U);
    for (const QinVersion version : allVersions()) {
        QinArchive archive(sampleOf(version));
        expectFacts(*readQin(archive), version);
        EXPECT_EQ(archive.position(), sampleOf(version).size());
    }
}

TEST(QinFile, EachVersionThatCanBeWrittenLoadsAgain) {
    const auto newest = read(sampleOf(Newest));
    int writable = 0;
    for (const QinVersion version : allVersions()) {
        if (!canWriteQin(version)) {
            EXPECT_EQ(
                messageThrownBy<QinArchiveVersionNotSupportedException>([&] { written(*newest, version); }),
                "QIN file version not supported (" + *qinVersionName(version) + ")");
            continue;
        }
        ++writable;
        quor::StringList warnings;
        const auto again = read(written(*newest, version, &warnings));
        expectFacts(*again, version);
        EXPECT_EQ(warnings.empty(), version == Newest);
        const std::string bytes = written(*again, version);
        EXPECT_TRUE(written(*read(bytes), version) == bytes) << int(version);
    }
    EXPECT_EQ(writable, 27);
    EXPECT_THROW(written(*newest, V4_00), QinArchiveVersionNotSupportedException);
}

TEST(QinFile, WarnsOfTheSectionsThatAVersionLacks) {
    const auto qin = read(sampleOf(Newest));
    qin->byteOrder = quor::ByteOrder::Little;
    quor::StringList warnings;
    written(*qin, V3_12, &warnings);
    EXPECT_THAT(warnings,
                IsSupersetOf({"ProdID cannot be saved in qin files before version 3.26",
                              "Little-endian byte order cannot be saved in qin files before version 3.13",
                              "Logging size cannot be saved in qin files before version 3.18",
                              "Categories cannot be saved in qin files before version 3.22",
                              "User defined units can't be stored in QIN file versions prior to 3.33"}));
    EXPECT_THAT(warnings, Contains("FeatureStat cannot be saved in qin files before version 3.26").Times(2));
    EXPECT_EQ(read(written(*qin, V3_13))->byteOrder, quor::ByteOrder::Little);
}

TEST(QinFile, OldVersionsIgnoreAndCutWhatTheyMust) {
    const auto qin = read(sampleOf(Newest));
    first<Region>(*qin).setName("Twenty letters long.");
    for (const auto& [version, length] :
         {std::pair(V3_06, 19), {V3_09, 19}, {V3_10, 20}, {V3_11, 19}, {V3_12, 20}, {V3_13, 20}})
        EXPECT_EQ(first<Region>(*read(written(*qin, version))).name().length(), size_t(length));

    const UserScalar::Term unused = first<UserScalar>(*read(sampleOf(V3_13))).settings().offset;
    EXPECT_EQ(text(unused.optionGain.toDouble(), unused.optionOffset.toDouble()), "1 0");
    EXPECT_EQ(first<UserScalar>(*read(sampleOf(V3_15))).settings().offset.optionGain, 4);

    for (const QinVersion version : {V3_04, V3_13}) {
        std::string bytes = sampleOf(version);
        bytes[bytes.find(std::string("\5\0\0\0\6\0\0\0\0\0\0\0\x9", 13)) + 12] = char(200);
        EXPECT_EQ(first<Map>(*read(bytes)).mapCode(), 0);
    }
    std::string circle = sampleOf(V3_11);
    circle.replace(circle.find("Parent") + 79, 4, 4, '\0');
    EXPECT_THROW(read(circle), RecursiveUserScalarException);
    first<Map>(*qin).setName("Ignition");
    EXPECT_EQ(first<Parameter>(*read(written(*qin, V3_11))).parameterFlag, 1);
}

TEST(QinFile, RefusesMoreItemsThanItCanCountAndLeavesTheOldFile) {
    const TemporaryFolder folder;
    const String path = (folder.path / "a.qin").string();
    const auto save = [&](Qin& qin) {
        QinArchive archive(path, QinArchive::Mode::Store);
        writeQin(archive, qin);
    };
    Qin qin;
    for (int index = 0; index < 255; ++index) qin.add<LogMap>();
    save(qin);
    qin.add<LogMap>();
    EXPECT_EQ(messageThrownBy<quor::ArchiveException>([&] { save(qin); }),
              "A QIN file cannot hold more than 255 objects of type 'Log Map'");
    qin.deleteItems(ItemKind::LogMap);
    for (int index = 0; index < 65536; ++index) qin.add<Enumeration>();
    EXPECT_THROW(save(qin), quor::ArchiveException);
    EXPECT_EQ(countOf<LogMap>(*readQin(path)), "255");
    EXPECT_EQ(readQin(path)->filePath, path);
}

TEST(QinFile, TellsWhyAHeaderIsRefused) {
    EXPECT_THROW(read(withHeader("VELMORA v5")), QinArchiveVelmoraNotSupportedException);
    for (const auto& [header, shown] : {std::pair("QUOR INI File V4.00", "QUOR INI File V4.00"),
                                        {"QUOR INI File V3.14", "QUOR INI File V3.14"},
                                        {"\1a\tb\xE4", "a bä"}})
        EXPECT_EQ(messageThrownBy<QinArchiveVersionNotSupportedException>(
                      [&, header = header] { read(withHeader(header)); }),
                  std::string("QIN file version not supported (") + shown + ")");
}

TEST(QinFile, ItsIdentityIsReadWithoutItsItemsAndItsSignature) {
    const TemporaryFolder folder;
    const String path = (folder.path / "a.qin").string();
    const auto identityOf = [&](const std::string& bytes) {
        quor::writeFileBytes(path, bytes);
        return readQinIdentity(path);
    };
    for (const QinVersion version : allVersions())
        EXPECT_EQ(identityOf(sampleOf(version)).displayName(),
                  read(sampleOf(version))->identity.displayName());

    std::string forged = sampleOf(Newest);
    forged[70] ^= 1;
    EXPECT_THROW(read(forged), QinArchiveSignatureException);
    EXPECT_EQ(identityOf(forged).epk(), "x7");

    // The identity is found beside an object called "IDENTITY", and the identity of another definition.
    const auto qin = read(sampleOf(Newest));
    first<Option>(*qin).setName("IDENTITY");
    qin->namedLists.insert(qin->namedLists.begin(),
                           {"OLD_IDENTITY", R"({"Name":"OTHER","Version":"1.02","EPK":"old"})"});
    EXPECT_EQ(identityOf(written(*qin, Newest)).epk(), "x7");
    EXPECT_TRUE(identityOf("no definition").empty());
    EXPECT_TRUE(readQinIdentity(path + ".missing").empty());
}

TEST(QinFile, FilesCutAtAnyLengthAreRefused) {
    for (const QinVersion version : {V2_00, V3_00, V3_06, V3_08, V3_13, V3_22, V3_30}) {
        const std::string& whole = sampleOf(version);
        for (size_t length = 0; length < whole.size(); ++length)
            ASSERT_THROW(read(whole.substr(0, length)), quor::ArchiveException)
                << int(version) << " " << length;
    }
    for (size_t length = 0; length < sampleOf(Newest).size(); ++length)
        ASSERT_THROW(read(sampleOf(Newest).substr(0, length)), quor::ArchiveException);
}

TEST(QinFile, SurvivesDamage) {
    for (const QinVersion version : {V2_00, V3_05, V3_12, V3_21, V3_30})
        EXPECT_TRUE(survivesDamage(
            sampleOf(version), [](const std::string& bytes) { read(bytes); }, 200))
            << int(version);
}

TEST(QinRegions, AnEmptyOneAtTheFirstAddressIsReadAgain) {
    Qin definition;
    definition.add<Region>().set(0, {0, 1}, {}, "Unused", 0);
    QinArchive written(QinVersion::Newest);
    writeQin(written, definition);
    QinArchive read{std::string(written.contents())};
    EXPECT_EQ(readQin(read)->at<Region>(0)->regionSize, 0U);
}

TEST(QinSizes, ThatOnlyDamagedFilesClaimAreRefused) {
    const auto setSizes = [](Qin& qin, uint32_t columns, uint32_t rows) {
        first<Map>(qin).axis(0).setSettings({.size = columns});
        first<Map>(qin).axis(1).setSettings({.size = rows});
    };
    const std::pair<const char*, std::function<void(Qin&)>> cases[] = {
        {"cells", [&](Qin& qin) { setSizes(qin, 0xFFFF, 0xFFFF); }},
        {"points", [&](Qin& qin) { setSizes(qin, UINT32_MAX, 1); }},
        {"room",
         [](Qin& qin) {
             first<Map>(qin).axis(0).setSettings(
                 {.axisFlags = Axis::bitSet | Axis::sizeFromOption, .allocatedSize = UINT32_MAX});
         }},
        {"value", [](Qin& qin) { first<Option>(qin).setDataRef({0x100, 9}); }},
        {"region", [](Qin& qin) { first<Region>(qin).endRef = {0xFFFFFFF0, 1}; }},
        {"checksum", [](Qin& qin) { first<Region>(qin).endRef = {0x1F0, 9}; }},
    };
    for (const auto& [name, damage] : cases) {
        const auto qin = read(sampleOf(Newest));
        damage(*qin);
        EXPECT_EQ(messageThrownBy<quor::ArchiveException>([&] { read(written(*qin, Newest)); }),
                  "Archive appears to be corrupted")
            << name;
    }
    const auto large = read(sampleOf(Newest));
    setSizes(*large, 1024, 1024);
    first<Region>(*large).endRef = {0x40000FF, 8};
    EXPECT_EQ(first<Region>(*read(written(*large, Newest))).regionSize, 0x4000007U);
}

TEST(QinFile, KeepsTheNameThatAnEnumerationWasShownWith) {
    Qin qin;
    qin.add<Enumeration>();
    Enumeration& shown = qin.add<Enumeration>();
    EXPECT_EQ(shown.name(), "");
    EXPECT_EQ(shown.displayName(nullptr), "Enumeration 2");
    const auto again = read(written(qin, Newest));
    EXPECT_EQ(again->at<Enumeration>(0)->name(), "");
    EXPECT_EQ(again->at<Enumeration>(1)->name(), "Enumeration 2");
}
