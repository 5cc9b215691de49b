#include "platform/signature.h"

#include <string>
#include <system_error>

#include "platform/child_process.h"

namespace platform {

namespace {

/// The words that `gpgv` writes about bad signatures. The first row that fits determines the result. The exit
/// code isn't enough, since `gpgv` succeeds with a revoked key.
constexpr struct {
    const char* keyword;
    SignatureState state;
} verdicts[] = {
    {"BADSIG", SignatureState::Invalid},         {"REVKEYSIG", SignatureState::RevokedKey},
    {"NO_PUBKEY", SignatureState::UntrustedKey}, {"EXPKEYSIG", SignatureState::UntrustedKey},
    {"EXPSIG", SignatureState::UntrustedKey},    {"NODATA", SignatureState::Missing},
};

bool hasLine(const std::string& report, const std::string& start) {
    return ("\n" + report).find("\n[GNUPG:] " + start + " ") != std::string::npos;
}

/// True if `gpgv` has refused the method of the signature's digest. It then writes the line
/// "ERRSIG key algorithm digest class time reason fingerprint", in which the reason is 5.
bool isDigestRefused(const std::string& report) {
    constexpr int reasonField = 7;
    const std::string refused = "5";
    size_t position = report.find("[GNUPG:] ERRSIG ");
    for (int field = 0; field < reasonField && position != std::string::npos; ++field)
        position = report.find(' ', position + 1);
    return position != std::string::npos && report.compare(position, 3, " " + refused + " ") == 0;
}

SignatureState stateIn(const std::string& report, const ChildProcess::End& end) {
    if (end.signal != 0) return SignatureState::Unchecked;
    for (const auto& [keyword, state] : verdicts)
        if (hasLine(report, keyword)) return state;
    if (isDigestRefused(report)) return SignatureState::RefusedDigest;
    return end.exitCode == 0 && hasLine(report, "GOODSIG") ? SignatureState::Trusted
                                                           : SignatureState::Invalid;
}

} // namespace

SignatureCheck checkSignature(const std::filesystem::path& file, const std::filesystem::path& keyRing) {
    const auto signature = std::filesystem::absolute(file) += ".sig";
    if (!std::filesystem::exists(signature)) return {SignatureState::Missing};
    ProgramStart start;
    start.arguments = {"gpgv",
                       "--status-fd",
                       "1",
                       "--keyring",
                       std::filesystem::absolute(keyRing),
                       signature,
                       std::filesystem::absolute(file)};
    try {
        ChildProcess checker(start, false);
        std::string report;
        const auto end = checker.wait([&](ChildProcess::Output output, std::string_view text) {
            if (output == ChildProcess::Output::Standard) report += text;
        });
        return {stateIn(report, end), end.exitCode};
    } catch (const std::system_error&) {
        return {SignatureState::Unchecked};
    }
}

} // namespace platform
