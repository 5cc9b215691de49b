#include "framework/base/tagged_number_text.h"

#include <algorithm>
#include <iterator>

namespace quor {

namespace {

struct TypeCode {
    uint8_t code;
    TaggedNumber::Tag tag;
    bool isBigEndian;
};

constexpr TypeCode typeCodes[] = {
    {0, TaggedNumber::Double, false},     {1, TaggedNumber::Float, false},
    {2, TaggedNumber::UInt32, true},      {3, TaggedNumber::UInt32, false},
    {4, TaggedNumber::Int32, true},       {5, TaggedNumber::Int32, false},
    {6, TaggedNumber::UInt16, true},      {7, TaggedNumber::UInt16, false},
    {8, TaggedNumber::Int16, true},       {9, TaggedNumber::Int16, false},
    {10, TaggedNumber::Int8, false},      {11, TaggedNumber::UInt8, false},
    {19, TaggedNumber::UInt64, true},     {20, TaggedNumber::UInt64, false},
    {21, TaggedNumber::Int64, true},      {22, TaggedNumber::Int64, false},
    {23, TaggedNumber::UInt24, true},     {24, TaggedNumber::UInt24, false},
    {25, TaggedNumber::Int24, true},      {26, TaggedNumber::Int24, false},
    {27, TaggedNumber::ComCode16, false}, {28, TaggedNumber::ComCode24, false},
    {29, TaggedNumber::ComCode32, false}, {30, TaggedNumber::ComCode16, true},
    {31, TaggedNumber::ComCode24, true},  {32, TaggedNumber::ComCode32, true},
    {33, TaggedNumber::Double, true},     {34, TaggedNumber::Float, true},
    {35, TaggedNumber::Bool, false},
};

} // namespace

RawDataType fromRawDataType(uint8_t code) {
    const TypeCode* const found = std::ranges::find(typeCodes, code, &TypeCode::code);
    return found == std::end(typeCodes) ? RawDataType() : RawDataType{found->tag, found->isBigEndian};
}

uint8_t toRawDataType(TaggedNumber::Tag tag) {
    const TypeCode* const found = std::ranges::find_if(
        typeCodes, [&](const TypeCode& type) { return type.tag == tag && !type.isBigEndian; });
    return found == std::end(typeCodes) ? 255 : found->code;
}

} // namespace quor
