#pragma once

#include <filesystem>

namespace platform {

/// What the signature of a file is worth.
enum class SignatureState {
    Trusted, ///< the file is what the owner of a key on the ring has signed
    Missing,
    UntrustedKey,  ///< made with a key that has expired or isn't on the ring
    RevokedKey,    ///< made with a key that its owner has withdrawn
    RefusedDigest, ///< made by a method that can be forged by now
    Invalid,       ///< such as that of another file
    Unchecked,     ///< the program that checks signatures can't run
};

struct SignatureCheck {
    SignatureState state = SignatureState::Unchecked;
    int exitCode = 0; ///< of the program that has checked it
};

/// Checks the OpenPGP signature that lies beside a file, named like it with ".sig" at the end. Only keys on
/// the given ring count, whatever else the user trusts.
SignatureCheck checkSignature(const std::filesystem::path& file, const std::filesystem::path& keyRing);

} // namespace platform
