#pragma once

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/models/variant.h"
#include "framework/services/shared_file.h"

namespace quor {

class Archive;

/// What the program remembers for its user: values under keys such as "folders/last_setup". Belongs to the UI
/// thread.
class ISettings {
  public:
    virtual ~ISettings() = default;
    /// The null Variant removes the key. Tells whether the stored value changed.
    virtual bool setValue(const String& key, const Variant& value) = 0;
    virtual Variant getValue(const String& key, const Variant& defaultValue) const = 0;
    virtual void removeValue(const String& key) = 0;
};

/// The settings of the running program.
ISettings& appSettings();
/// The program's start hands over its store, which must outlive its use; null takes it back. Without one,
/// `appSettings` remembers values until the process ends.
void setAppSettings(ISettings* settings);

/// Settings in an XML file. A change has a worker save the file soon afterwards, once for many changes.
/// Several instances of the program may share the file: each saves only what it has changed itself, and takes
/// over the rest.
class Settings : public GuardedObject, public ISettings, protected SharedFileOwner {
  public:
    Settings() = default;
    /// Loads the file as `load` does, and saves to it from then on.
    explicit Settings(const String& path);
    Settings(const Settings&) = delete;

    /// Where settings without a path of their own are kept: in the program's folder, unless told otherwise.
    static String defaultSettingsPath();
    static void setDefaultSettingsPath(const String& path);

    bool setValue(const String& key, const Variant& value) override;
    Variant getValue(const String& key, const Variant& defaultValue) const override;
    void removeValue(const String& key) override;

    /// Throws what the archive throws when the file can't be read. All values stay as they were then.
    virtual void load(const String& path);
    /// Loads the current file if it exists. One that can't be read is set aside as `readOptionalFile` does,
    /// and all values stay.
    virtual void load();
    /// Goes on with another file, which may be missing: what was changed is saved, and nothing of it stays.
    virtual void changeFile(const String& path);
    /// Replaces the file, which stays whole when that fails. Throws a SystemException or an EStreamError
    /// then.
    virtual void save(const String& path);
    virtual void save();
    virtual void saveIfModified();
    /// When off, saving does nothing.
    void setSaveEnabled(bool enabled) { isSaveEnabled = enabled; }

    /// Changes have been written.
    Signal<> saved;

  protected:
    /// Stores or loads all that the file holds.
    virtual void serialize(Archive& archive);
    /// Moves the values themselves, in the archive's current element.
    void serializeValues(Archive& archive);
    void markModified();
    void takeOverStored(Archive& stored) override;
    void store(Archive& archive) override;
    /// What was stored last is in the file.
    virtual void noteSaved();

  private:
    String currentPath() const;
    void savePosted();
    void onSaveEnded(const std::exception_ptr& failure) final;

    String filePath; // the file last loaded or saved
    VariantMap values;
    VariantMap changes;       // since then; null for a removed value
    VariantMap storedChanges; // those of them that may be in the file already
    bool isSavePosted = false;
    bool isSaveEnabled = true;
    SharedFile file{*this}; // waits for its worker before the rest goes
};

} // namespace quor
