#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "exchange/used_feature.h"
#include "framework/base/string.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

/// A setup that can be sent to displays and simulated, but not edited. Its item of TID_SETUP holds the image
/// for the display, compressed and enciphered, and a picture of each page. Members throw a quor::Exception if
/// they fail.
class LockedSetup {
  public:
    /// Makes an empty locked setup.
    LockedSetup();
    /// Uses the store of an open file.
    explicit LockedSetup(Velmora5::Session file);

    /// Stores the image and its digests.
    void embedSetupBinary(std::string_view image);
    std::string setupBinary() const;
    /// Returns the MD5 of the image, which users know as the setup's checksum.
    quor::String checksum() const;

    void storeFeatures(const std::vector<UsedFeature>& used);
    std::vector<UsedFeature> features() const;

    void setNotes(const quor::String& notes);

    SetupItemAdaptor setupItem() const { return item; }
    /// The item with the data about the source file. It is added if it is missing.
    SetupItemAdaptor sourceItem();

    void save(const quor::String& path) const;

  private:
    Velmora5::Session store;
    SetupItemAdaptor item;
};

/// True if the image in a locked setup's item is damaged.
bool hasDamagedImage(const ValueInterface& lockedItem);

struct LockedSetupOptions {
    /// The source setup's path, if users may see it.
    std::optional<quor::String> fileName = {};
    /// If set, the source setup is embedded and enciphered with this password. Otherwise only its digests are
    /// stored.
    std::optional<quor::String> password = {};
    /// The serial numbers of the only displays that accept the setup; empty for all.
    std::vector<uint32_t> serialNumbers = {};
};

// A locked setup may contain the file from which it was made, compressed and enciphered with a password. The
// file is stored in the item of TID_EXPORT_TEMPLATE, the source item.

/// Stores only the digests of the file.
void storeSourceDigests(ValueInterface& sourceItem, std::string_view file);
/// Stores the file and its digests. The password may be empty.
void embedSourceSetup(ValueInterface& sourceItem, std::string_view file, const quor::String& password);
/// Returns the embedded file, or nothing if the password is wrong. Throws a quor::Exception if there is no
/// file, or if it is damaged.
std::optional<std::string> extractSourceSetup(const ValueInterface& sourceItem, const quor::String& password);
