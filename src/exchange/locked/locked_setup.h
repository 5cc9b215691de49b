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

/// A setup that can be sent to displays and simulated, but not edited. Its store has one item of TID_SETUP,
/// with the packed and enciphered image, and with a picture of each page. Members throw a quor::Exception
/// when they fail.
class LockedSetup {
  public:
    /// An empty one.
    LockedSetup();
    /// That of an open file.
    explicit LockedSetup(Velmora5::Session file);

    /// With its size and digests.
    void embedSetupBinary(std::string_view image);
    std::string setupBinary() const;
    /// The MD5 of the image, which users know as the setup's checksum.
    quor::String checksum() const;

    void storeFeatures(const std::vector<UsedFeature>& used);
    std::vector<UsedFeature> features() const;

    /// What dialogs and the page of the file show of it.
    void setNotes(const quor::String& notes);

    SetupItemAdaptor setupItem() const { return item; }
    /// What tells of the file from which it was made. It is added when there is none.
    SetupItemAdaptor sourceItem();

    void save(const quor::String& path) const;

  private:
    Velmora5::Session store;
    SetupItemAdaptor item;
};

/// Whether the image in the item of a locked setup is damaged.
bool hasDamagedImage(const ValueInterface& lockedItem);

struct LockedSetupOptions {
    /// What users are told of where it came from.
    std::optional<quor::String> fileName = {};
    /// With one, the source setup is embedded; else only its digests.
    std::optional<quor::String> password = {};
    /// Of the only displays that take it.
    std::vector<uint32_t> serialNumbers = {};
};

// A locked setup may carry the file from which it was made, compressed and enciphered under a password. It
// stands on the first child of TID_EXPORT_TEMPLATE, the source item.

/// Only the digests of the file.
void storeSourceDigests(ValueInterface& sourceItem, std::string_view file);
/// Writes the file and its digests. The password may be empty.
void embedSourceSetup(ValueInterface& sourceItem, std::string_view file, const quor::String& password);
/// The file as it was embedded; nothing for a wrong password. Throws a quor::Exception when there is none, or
/// when it is damaged.
std::optional<std::string> extractSourceSetup(const ValueInterface& sourceItem, const quor::String& password);
