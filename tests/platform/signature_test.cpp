/*
 * Checks how a file's detached signature, kept beside it as ".sig", is judged against a key ring.
 * The steps build on each other: the same file is signed, changed and signed again, and each state
 * follows from the last change.
 */
#include "platform/signature.h"

#include <fstream>

#include <gtest/gtest.h>

#include "support/signing_key.h"

using platform::checkSignature;
using platform::SignatureState;

namespace {

void write(const std::filesystem::path& file, const char* text) {
    std::ofstream(file) << text;
}

} // namespace

TEST(Signatures, VouchForOneFileByOneKey) {
    const TemporaryFolder folder;
    const auto file = folder.path / "Setup 2.5.run";
    const SigningKey maker;
    write(file, "installer");
    EXPECT_EQ(checkSignature(file, maker.keyRing()).state, SignatureState::Missing);
    // Content that is no signature at all counts as a missing one.
    write(file.native() + ".sig", "<html>Not found</html>");
    EXPECT_EQ(checkSignature(file, maker.keyRing()).state, SignatureState::Missing);

    maker.sign(file);
    EXPECT_EQ(checkSignature(file, maker.keyRing()).state, SignatureState::Trusted);
    EXPECT_EQ(checkSignature(file, SigningKey().keyRing()).state, SignatureState::UntrustedKey);
    EXPECT_EQ(checkSignature(file, folder.path / "missing.gpg").state, SignatureState::UntrustedKey);

    // One changed letter is enough, as the signature is still that of "installer".
    write(file, "Installer");
    const auto changed = checkSignature(file, maker.keyRing());
    EXPECT_EQ(changed.state, SignatureState::Invalid);
    EXPECT_EQ(changed.exitCode, 1);

    maker.sign(file, "--allow-weak-digest-algos --digest-algo MD5");
    EXPECT_EQ(checkSignature(file, maker.keyRing()).state, SignatureState::RefusedDigest);
    // A fresh signature with the usual digest leaves the revocation as the one reason for refusal.
    maker.sign(file);
    maker.revoke();
    EXPECT_EQ(checkSignature(file, maker.keyRing()).state, SignatureState::RevokedKey);
}
