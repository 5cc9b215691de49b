#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/base/string.h"
#include "framework/models/variant.h"

namespace quor {

class ArchiveXml;
class ISettings;

/// One thing that a window or a model remembers under a key of the settings.
class SettingsProperty {
  public:
    explicit SettingsProperty(String key, Variant defaultValue = Variant::null())
        : key(std::move(key)), defaultValue(std::move(defaultValue)) {}
    virtual ~SettingsProperty() = default;

    virtual void setValue(const Variant& value) = 0;
    virtual Variant getValue() const = 0;

    /// Does nothing if there is neither a stored value nor a default one.
    void load(const ISettings& settings);
    void save(ISettings& settings) const;

    const String key;
    const Variant defaultValue;
};

/// A value that two functions read and write.
class SettingsPropertyLambda : public SettingsProperty {
  public:
    using Getter = std::function<Variant()>;
    using Setter = std::function<void(const Variant&)>;

    SettingsPropertyLambda(String key, Getter getter, Setter setter)
        : SettingsProperty(std::move(key)), getter(std::move(getter)), setter(std::move(setter)) {}

    void setValue(const Variant& value) override { setter(value); }
    Variant getValue() const override { return getter(); }

  private:
    Getter getter;
    Setter setter;
};

/// An object's whole state, kept as the text of an XML document. One function stores and loads it.
class SettingsPropertySerializeXml : public SettingsProperty {
  public:
    using Serializer = std::function<void(ArchiveXml&)>;

    SettingsPropertySerializeXml(String key, Serializer serializer)
        : SettingsProperty(std::move(key)), serializer(std::move(serializer)) {}

    /// Throws a DomXmlException when the text is no XML.
    void setValue(const Variant& value) override;
    Variant getValue() const override;

  private:
    Serializer serializer;
};

/// Returns a property like SettingsPropertySerializeXml that ignores unreadable texts.
std::shared_ptr<SettingsProperty> lenientXmlSetting(String key,
                                                    SettingsPropertySerializeXml::Serializer serializer);

/// A value that exists only in the settings. The settings must outlive this object.
class SettingsPropertyAccess : public SettingsProperty {
  public:
    SettingsPropertyAccess(String key, ISettings& settings, Variant defaultValue = Variant::null())
        : SettingsProperty(std::move(key), std::move(defaultValue)), settings(settings) {}

    void setValue(const Variant& value) override;
    Variant getValue() const override;

  private:
    ISettings& settings;
};

/// Everything that a window remembers. It is loaded when the window is created, and saved when it closes.
class SettingsProperties {
  public:
    void add(String key, SettingsPropertyLambda::Getter getter, SettingsPropertyLambda::Setter setter);
    void append(std::shared_ptr<SettingsProperty> property) { properties.push_back(std::move(property)); }

    void loadAll(const ISettings& settings);
    void saveAll(ISettings& settings) const;
    /// Like `loadAll` and `saveAll`, with the program's own settings.
    void loadFromApp();
    void saveToApp() const;

  private:
    std::vector<std::shared_ptr<SettingsProperty>> properties;
};

} // namespace quor
