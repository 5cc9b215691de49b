#pragma once

#include <cstdlib>
#include <filesystem>
#include <stdexcept>
#include <string>

#include "support/temporary_folder.h"

/// A new OpenPGP key. It signs files as makers of installers do.
class SigningKey {
  public:
    SigningKey() {
        run("gpg --batch --passphrase '' --quick-gen-key maker@example.com ed25519 sign never");
        exportKeys();
    }
    ~SigningKey() { std::system(commandLine("gpgconf --kill all").c_str()); }
    SigningKey(const SigningKey&) = delete;
    SigningKey& operator=(const SigningKey&) = delete;

    std::filesystem::path keyRing() const { return home.path / "ring.gpg"; }

    /// Writes the signature beside the file.
    void sign(const std::filesystem::path& file, const std::string& options = "") const {
        run("gpg --batch --yes " + options + " --output '" + file.native() + ".sig' --detach-sign '" +
            file.native() + "'");
    }
    /// Revokes the key for everybody who gets the key ring from then on.
    void revoke() const {
        run("sed -i 's/^:---/---/' $GNUPGHOME/openpgp-revocs.d/*.rev");
        run("gpg --batch --import $GNUPGHOME/openpgp-revocs.d/*.rev");
        exportKeys();
    }

  private:
    void exportKeys() const { run("gpg --batch --yes --output '" + keyRing().native() + "' --export"); }
    std::string commandLine(const std::string& command) const {
        return "export GNUPGHOME='" + home.path.native() + "'; " + command + " 2> /dev/null";
    }
    void run(const std::string& command) const {
        if (std::system(commandLine(command).c_str()) != 0) throw std::runtime_error(command);
    }

    const TemporaryFolder home;
};
