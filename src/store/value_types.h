#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace Velmora5 {

// The values and items whose numbers have a meaning for the store itself.
inline constexpr uint16_t VID_VERSION = 1003;
inline constexpr uint16_t VID_REF = 1024;
inline constexpr uint16_t VID_RECADDR = 1028;
inline constexpr uint16_t VID_RID = 1052;
inline constexpr uint16_t VID_DATA = 1063;
inline constexpr uint16_t VID_DATA_SIZE = 1066;
inline constexpr uint16_t VID_RAW_MD5 = 2006;
inline constexpr uint16_t VID_SHA_DIGEST = 2009;
inline constexpr uint16_t TID_REFERENCE = 112;

/// How a value's bytes lie in a file.
enum class Storage : uint8_t {
    fixed,    ///< as many bytes as the type has
    text,     ///< a length byte, then the content
    longText, ///< two length bytes, then the content
    data      ///< the content alone; VID_DATA_SIZE tells its length
};

struct ValueType {
    uint16_t code; ///< the result of VM5_vidType
    Storage storage;
    uint8_t size; ///< the number of bytes for Storage::fixed
};

namespace types {

inline constexpr ValueType unknown{0, Storage::fixed, 0};
inline constexpr ValueType flag{1, Storage::fixed, 1};
inline constexpr ValueType byte{2, Storage::fixed, 1};
inline constexpr ValueType word{3, Storage::fixed, 2};
inline constexpr ValueType doubleWord{4, Storage::fixed, 4};
inline constexpr ValueType number{5, Storage::fixed, 8};
inline constexpr ValueType date{6, Storage::fixed, 8};
inline constexpr ValueType text{7, Storage::text, 0};
inline constexpr ValueType longText{8, Storage::longText, 0};
inline constexpr ValueType data{9, Storage::data, 0};
inline constexpr ValueType recordAddress{10, Storage::fixed, 3};
inline constexpr ValueType version{11, Storage::fixed, 5};
inline constexpr ValueType longInteger{12, Storage::fixed, 8};
/// Texts that have the type code of `doubleWord`.
inline constexpr ValueType formerDoubleWord{4, Storage::text, 0};

struct Range {
    uint16_t first, last;
    ValueType type;
};

// clang-format off
/// The types of the VIDs below `firstLate`, which aren't grouped by type.
inline constexpr Range early[] = {
    {1000, 1001, date},       {1002, 1002, text},       {1003, 1003, version},    {1004, 1004, text},
    {1005, 1006, number},     {1007, 1007, text},       {1008, 1010, byte},       {1011, 1012, number},
    {1013, 1013, word},       {1014, 1014, byte},       {1015, 1015, word},       {1016, 1016, text},
    {1017, 1017, byte},       {1018, 1018, doubleWord}, {1019, 1025, word},       {1026, 1026, number},
    {1027, 1027, text},       {1028, 1028, recordAddress}, {1029, 1030, word},    {1031, 1031, number},
    {1032, 1034, word},       {1035, 1035, number},     {1036, 1036, word},       {1037, 1037, text},
    {1038, 1038, word},       {1039, 1039, text},       {1040, 1044, word},       {1045, 1047, number},
    {1048, 1049, word},       {1050, 1050, byte},       {1051, 1055, word},       {1056, 1056, number},
    {1057, 1058, byte},       {1059, 1061, word},       {1062, 1062, byte},       {1063, 1063, data},
    {1064, 1064, text},       {1065, 1066, doubleWord}, {1067, 1067, word},       {1068, 1072, byte},
    {1073, 1073, word},       {1074, 1074, byte},       {1075, 1075, doubleWord}, {1076, 1077, word},
    {1078, 1081, number},     {1082, 1083, byte},       {1084, 1084, word},       {1085, 1086, byte},
    {1087, 1088, number},     {1089, 1089, word},       {1090, 1097, byte},       {1098, 1103, number},
    {1104, 1107, byte},       {1108, 1109, doubleWord}, {1110, 1112, byte},       {1113, 1113, flag},
    {1114, 1115, number},     {1116, 1117, byte},       {1118, 1119, number},     {1120, 1120, flag},
    {1121, 1122, number},     {1123, 1123, flag},       {1124, 1124, word},       {1125, 1125, byte},
    {1126, 1129, number},     {1130, 1130, flag},       {1131, 1131, doubleWord}, {1132, 1132, flag},
    {1133, 1134, doubleWord}, {1135, 1135, longText},   {1136, 1136, flag},       {1137, 1137, word},
    {1138, 1139, byte},       {1140, 1140, number},     {1141, 1142, byte},       {1143, 1145, doubleWord},
    {1146, 1146, number},     {1147, 1147, doubleWord}, {1148, 1150, number},     {1151, 1154, formerDoubleWord},
    {1155, 1155, text},       {1156, 1157, doubleWord}, {1158, 1161, number},     {1162, 1163, doubleWord},
    {1164, 1164, flag},       {1165, 1165, text},       {1166, 1168, doubleWord},
};

/// The types of all other VIDs, which are grouped by type. If two ranges fit, the first one counts.
inline constexpr Range late[] = {
    {1169, 1499, unknown},
    {1500, 1999, date},
    {2000, 3999, text},
    {4000, 5999, longText},
    {6000, 7999, byte},
    {8000, 9999, word},
    {10000, 11999, doubleWord},
    {12000, 13499, number},
    {13512, 13512, number}, // VID_SELF_TEST_DELAY
    {13500, 13999, longInteger},
};
// clang-format on

inline constexpr uint16_t firstEarly = 1000, firstLate = 1169;

/// Makes a table of the early types, by VID. Doesn't compile unless each VID has exactly one type.
consteval std::array<ValueType, firstLate - firstEarly> earlyTypes() {
    std::array<ValueType, firstLate - firstEarly> table{};
    size_t next = firstEarly;
    for (const Range& range : early) {
        if (range.first != next) throw "a gap or an overlap";
        for (; next <= range.last; ++next) table[next - firstEarly] = range.type;
    }
    if (next != firstLate) throw "types are missing at the end";
    return table;
}

inline constexpr auto earlyByNumber = earlyTypes();

} // namespace types

constexpr bool isVid(uint16_t number) {
    return number >= 1000 && number <= 13999;
}

constexpr bool isTid(uint16_t number) {
    return number != 0 && !isVid(number);
}

constexpr ValueType valueType(uint16_t vid) {
    if (vid < types::firstEarly) return types::unknown;
    if (vid < types::firstLate) return types::earlyByNumber[vid - types::firstEarly];
    for (const types::Range& range : types::late)
        if (vid >= range.first && vid <= range.last) return range.type;
    return types::unknown;
}

/// Returns the size of the length field before a value's content: 0 if there is none.
constexpr size_t prefixLength(uint16_t vid) {
    const Storage storage = valueType(vid).storage;
    return storage == Storage::text ? 1 : storage == Storage::longText ? 2 : 0;
}

constexpr bool isText(uint16_t vid) {
    return prefixLength(vid) != 0;
}

/// Returns the most bytes that the content of a text may have.
constexpr size_t longestContent(uint16_t textVid) {
    return prefixLength(textVid) == 1 ? 0xFF : 0xFFFF;
}

/// Returns how many bytes a value takes in a file, without its VID. The length of the content is ignored for
/// types of a fixed size.
constexpr uint64_t storedLength(uint16_t vid, uint64_t contentLength) {
    const ValueType type = valueType(vid);
    return type.storage == Storage::fixed ? type.size : prefixLength(vid) + contentLength;
}

} // namespace Velmora5
