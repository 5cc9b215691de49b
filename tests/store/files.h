/*
 * Lets tests state a source or target for opening and saving within one expression. saved() first
 * asks for the size and then has a string of that length filled.
 */
#pragma once

#include <fstream>
#include <iterator>
#include <string>

#include "store/session.h"

/// Returns the content of a file.
inline std::string contentOf(const std::string& path) {
    std::ifstream stream(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// Keeps a pointer into the path, so the string must live until the parameters have been used. A
// temporary one lasts to the end of the full expression.
inline VM5_FileParams named(const std::string& path, uint32_t flags = 0,
                            const VM5_FileOptions* options = nullptr) {
    return {VM5_FILE_NAME | flags, 0, path.c_str(), nullptr, options};
}

inline VM5_FileParams inMemory(const std::string& bytes, uint32_t flags = 0,
                               const VM5_FileOptions* options = nullptr) {
    return {VM5_FILE_MEMORY | flags, bytes.size(), bytes.data(), nullptr, options};
}

inline uint32_t open(VM5_SessionHandle session, const VM5_FileParams& source) {
    return VM5_open(session, &source);
}

inline uint32_t save(VM5_SessionHandle session, const VM5_FileParams& target) {
    return VM5_save(session, &target);
}

/// Saves a session, or one of its items, into memory, and returns the file. Empty if that fails.
inline std::string saved(VM5_SessionHandle session, VM5_ItemHandle item = nullptr, uint32_t flags = 0,
                         const VM5_FileOptions* options = nullptr) {
    VM5_FileParams target{flags, 0, nullptr, item, options};
    std::string bytes(VM5_saveSize(session, &target), '\0');
    // inMemory() leaves the item null, so it is set again afterwards.
    target = inMemory(bytes, flags, options);
    target.item = item;
    return VM5_save(session, &target) == VM5_ERROR_NONE ? bytes : "";
}
