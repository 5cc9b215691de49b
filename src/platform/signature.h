#pragma once

#include <filesystem>

namespace platform {

/// The result of checking a file's signature.
enum class SignatureState {
    Trusted, ///< made with a trusted key, for exactly this file
    Missing,
    UntrustedKey,  ///< expired, or made with an expired or untrusted key
    RevokedKey,    ///< made with a key that its owner has revoked
    RefusedDigest, ///< made with a method that isn't safe against forgery
    Invalid,       ///< doesn't fit the file
    Unchecked,     ///< the program that checks signatures can't run
};

struct SignatureCheck {
    SignatureState state = SignatureState::Unchecked;
    int exitCode = 0; ///< of the program that has checked it
};

/// Checks the OpenPGP signature of a file. The signature is in a file of the same name, with ".sig" added.
/// Only keys on the given ring are trusted, even if the user trusts others.
SignatureCheck checkSignature(const std::filesystem::path& file, const std::filesystem::path& keyRing);

} // namespace platform
