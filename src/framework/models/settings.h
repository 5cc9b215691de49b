#pragma once

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/models/variant.h"
#include "framework/services/shared_file.h"

namespace quor {

class Archive;

/// Stores values under keys such as "folders/last_setup".
class ISettings {
  public:
    virtual ~ISettings() = default;
    /// Stores a value. The null Variant removes the key. Returns true if the stored value has changed.
    virtual bool setValue(const String& key, const Variant& value) = 0;
    virtual Variant getValue(const String& key, const Variant& defaultValue) const = 0;
    virtual void removeValue(const String& key) = 0;
};

/// The settings of the running program.
ISettings& appSettings();
/// Sets the settings that `appSettings` returns. They belong to the caller, who has to call this function
/// with null before destroying them.
void setAppSettings(ISettings* settings);

/// Settings in an XML file, for the UI thread only. A worker thread saves the file soon after a change.
/// Several instances of the program may share the file: each saves only its own changes.
class Settings : public GuardedObject, public ISettings, protected SharedFileOwner {
  public:
    Settings() = default;
    /// Loads the file as `load` does, and saves to it from then on.
    explicit Settings(const String& path);
    Settings(const Settings&) = delete;

    /// The file of settings that have no path of their own.
    static String defaultSettingsPath();
    static void setDefaultSettingsPath(const String& path);

    bool setValue(const String& key, const Variant& value) override;
    Variant getValue(const String& key, const Variant& defaultValue) const override;
    void removeValue(const String& key) override;

    /// Loads a file. If it can't be read, throws an exception, and keeps all values.
    virtual void load(const String& path);
    /// Loads the current file if it exists. If it can't be read, all values stay, and the file is renamed.
    virtual void load();
    /// Saves changes to the old file, and switches to another file, which may be missing.
    virtual void changeFile(const String& path);
    /// Replaces the file. If that fails, throws an Exception, and the old file stays intact.
    virtual void save(const String& path);
    virtual void save();
    virtual void saveIfModified();
    /// While disabled, saving does nothing.
    void setSaveEnabled(bool enabled) { isSaveEnabled = enabled; }

    /// Emitted after `saveIfModified` or the worker thread has written changes to the file.
    Signal<> saved;

  protected:
    /// Stores or loads all that the file holds.
    virtual void serialize(Archive& archive);
    /// Stores or loads the values, in the archive's current element.
    void serializeValues(Archive& archive);
    void markModified();
    void takeOverStored(Archive& stored) override;
    void store(Archive& archive) override;
    /// Called after the file was saved. Forgets the changes that it contains.
    virtual void noteSaved();

  private:
    String currentPath() const;
    void savePosted();
    void onSaveEnded(const std::exception_ptr& failure) final;

    String filePath; // empty means the default file
    VariantMap values;
    VariantMap changes;       // not saved yet; null for a removed value
    VariantMap storedChanges; // the changes that the latest save includes
    bool isSavePosted = false;
    bool isSaveEnabled = true;
    // The last member, since its destructor waits for the worker before the others are destroyed.
    SharedFile file{*this};
};

} // namespace quor
