/*
 * Owns one counted reference to a store's session, and opens and saves files through it.
 * Constructors that take or create a handle add a reference, moves pass it on, and closing gives
 * it back. Opening starts from a new session, while saving uses the present one. The last error
 * belongs to the session, so its text must be fetched before a reset or close.
 */
#include "setup/store/session.h"

#include <filesystem>
#include <system_error>
#include <utility>

#include "framework/base/paths.h"
#include "setup/store/velmora_error.h"

namespace Velmora5 {

namespace {

SessionHandle createSession() {
    const SessionHandle session = VM5_newSession();
    if (!session) throw Exception("Failed to create session");
    VM5_addRefCount(session);
    return session;
}

} // namespace

Session::Session() : session(createSession()) {}

Session::Session(SessionHandle session) : session(session) {
    VM5_addRefCount(session);
}

Session::Session(Session&& other) noexcept : session(std::exchange(other.session, nullptr)) {}

Session& Session::operator=(Session&& other) noexcept {
    // The former session isn't released here. It lives on in the other object until that one is
    // closed or destroyed.
    std::swap(session, other.session);
    return *this;
}

Session::~Session() {
    close();
}

void Session::close() {
    // The handle is cleared as it is released, so a second close or the destructor does nothing
    // more.
    if (session) VM5_remRefCount(std::exchange(session, nullptr));
}

void Session::reset() {
    // If creating the new session throws, this object stays closed.
    close();
    session = createSession();
}

uint32_t Session::open(const VM5_FileParams& parameters) {
    reset();
    return VM5_open(session, &parameters);
}

uint32_t Session::openFile(const quor::String& name, FileReading reading) {
    // The path needs a variable of its own, as the parameters only point to its characters during
    // the call.
    const std::filesystem::path path = quor::toSystemPath(name);
    VM5_FileParams file{};
    file.flags = VM5_FILE_NAME;
    if (reading == FileReading::AsNeeded) file.flags |= VM5_FILE_KEEP_OPEN;
    file.source = path.c_str();
    return open(file);
}

uint32_t Session::openBytes(std::span<const char> file) {
    VM5_FileParams memory{};
    memory.flags = VM5_FILE_MEMORY;
    memory.size = file.size();
    memory.source = file.data();
    return open(memory);
}

uint32_t Session::save(const VM5_FileParams& parameters) const {
    return session ? VM5_save(session, &parameters) : uint32_t{VM5_ERROR_INVALID_SESSION};
}

uint32_t Session::saveFile(const quor::String& name) const {
    const std::filesystem::path path = quor::toSystemPath(name);
    VM5_FileParams file{};
    file.flags = VM5_FILE_NAME;
    file.source = path.c_str();
    return save(file);
}

std::vector<char> Session::toBytes(ItemHandle item) const {
    VM5_FileParams memory{};
    memory.item = item;
    // The first call only asks for the size, so the buffer and its flag are set afterwards.
    std::vector<char> bytes(VM5_saveSize(session, &memory));
    memory.flags = VM5_FILE_MEMORY;
    memory.size = bytes.size();
    memory.source = bytes.data();
    if (save(memory)) throw VelmoraError(*this);
    return bytes;
}

quor::String Session::lastErrorString() const {
    const quor::String text = VM5_lastErrorString(session);
    // The system's error is added only for a failed file access; a reason of 0 leaves the store's
    // text as it is.
    const int reason = VM5_lastError(session) == VM5_ERROR_FILE_ACCESS ? VM5_lastSystemError(session) : 0;
    return reason ? quor::String(text + " (" + quor::String(std::generic_category().message(reason)) + ")")
                  : text;
}

} // namespace Velmora5
