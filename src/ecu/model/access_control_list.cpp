#include "ecu/model/access_control_list.h"

#include "ecu/archive/qin_archive.h"
#include "framework/base/hex.h"
#include "framework/base/numbers.h"
#include "framework/base/uuid.h"
#include "framework/serial/archive/archive_errors.h"
#include "framework/serial/json/json_value.h"
#include "framework/services/ciphers.h"

namespace quorcom {

namespace {

constexpr const char* defaultAccessListKey = "e4a1073bc95d28f6814b6ad02f7c93e5";
constexpr uint32_t mostAccessRecords = 0x100000;

[[noreturn]] void refuseAccessList() {
    throw quor::ArchiveException("Corrupted access control list");
}

quor::Aes accessCipher(const quor::Uuid& identifier) {
    return {keyFromSetting(accessListKeySetting, defaultAccessListKey), identifier.bytes()};
}

std::span<uint8_t> cipherBytes(std::string& text) {
    return {reinterpret_cast<uint8_t*>(text.data()), text.size()};
}

void writeAccessRecord(QinArchive& archive, const AccessRecord& record) {
    quor::JsonObject members;
    members.append("ts", std::to_string(record.ts));
    members.append("cid", double(record.cid));
    members.append("staff", record.staff);
    members.append("lk", record.lk);
    std::string text = members.toText();
    text.resize((text.size() + quor::Aes::blockSize - 1) / quor::Aes::blockSize * quor::Aes::blockSize);
    const quor::Uuid identifier = quor::Uuid::create();
    accessCipher(identifier).encryptCbc(cipherBytes(text));
    archive.writeValue(quor::toHex16(identifier.bytes()));
    archive.writeValue(text);
}

AccessRecord readAccessRecord(QinArchive& archive) {
    std::string identifier, text;
    archive.serialize(identifier, text);
    if (text.size() % quor::Aes::blockSize == 0)
        accessCipher(quor::Uuid::fromPacked(identifier)).decryptCbc(cipherBytes(text));
    text.erase(text.find_last_not_of('\0') + 1);
    const quor::JsonParseResult parsed = quor::JsonValue::parse(text);
    const auto required = [&]<class Value>(const char* name, const Value* (quor::JsonValue::*kind)() const) {
        const quor::JsonValue* const member = parsed ? parsed.object.find(name) : nullptr;
        if (!member || !(member->*kind)()) refuseAccessList();
        return *(member->*kind)();
    };
    const auto time =
        quor::parseNumber<uint64_t>(required("ts", &quor::JsonValue::string), quor::detectedBase);
    if (!time) refuseAccessList();
    const quor::TaggedNumber customer = required("cid", &quor::JsonValue::number).toDouble();
    return {*time, int32_t(customer.toInt64()), required("staff", &quor::JsonValue::boolean),
            required("lk", &quor::JsonValue::string)};
}

} // namespace

void serializeAccessControlList(QinArchive& archive, AccessControlList& list) {
    if (archive.isStoring() && list.size() > mostAccessRecords) refuseAccessList();
    auto count = uint32_t(list.size());
    archive.serialize(count);
    if (count > mostAccessRecords) refuseAccessList();
    for (uint32_t index = 0; index < count; ++index) {
        if (archive.isLoading())
            list.push_back(readAccessRecord(archive));
        else
            writeAccessRecord(archive, list[index]);
    }
}

} // namespace quorcom
