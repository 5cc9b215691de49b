#pragma once

#include <memory>
#include <unordered_map>

#include "framework/base/string.h"
#include "framework/models/random_access_model.h"
#include "setup/store/session.h"

/// A ready-made sensor, to be copied into a setup. It keeps the library's store alive.
class SensorLibraryItem {
  public:
    SensorLibraryItem(const Velmora5::Session& library, Velmora5::ItemHandle item);

    Velmora5::ItemHandle storeItem() const { return item; }
    const quor::String& name() const { return itemName; }
    const quor::String& category() const { return itemCategory; }

  private:
    const Velmora5::Session session;
    const Velmora5::ItemHandle item;
    const quor::String itemName;
    const quor::String itemCategory;
};

struct SensorLibraryItemModelTraits : quor::FieldTraitsColumns<std::shared_ptr<SensorLibraryItem>> {
    SensorLibraryItemModelTraits();
};

/// The sensors of a category as a list.
class SensorCategory
    : public quor::DequeModel<std::shared_ptr<SensorLibraryItem>, SensorLibraryItemModelTraits> {
  public:
    explicit SensorCategory(quor::String name) : categoryName(std::move(name)) {}

    const quor::String& name() const { return categoryName; }

  private:
    const quor::String categoryName;
};

struct SensorCategoryModelTraits : quor::FieldTraitsColumns<std::shared_ptr<SensorCategory>> {
    SensorCategoryModelTraits();
};

using SensorCategoryModel = quor::DequeModel<std::shared_ptr<SensorCategory>, SensorCategoryModelTraits>;

/// The ready-made sensors that users pick from, by category. It is read from a file and never written. Only
/// the UI thread uses it.
class SensorLibrary {
  public:
    /// The program's library: the file "sensors.library" beside the program, or else in the folder of its
    /// shared data. As long as none was read, each call looks for one. Throws quor::Exception when the file
    /// can't be read.
    static SensorLibrary& instance();

    /// An empty library.
    SensorLibrary();

    /// Replaces all sensors by those of a file, which is a store or its XML. Throws quor::Exception for any
    /// other file, and keeps the old sensors then.
    void load(const quor::String& path);

    /// "All" stands first, the others in the order of their names, whatever the case of letters.
    SensorCategoryModel& categories() { return categoryModel; }
    /// Holds every sensor.
    SensorCategory& all() { return *allSensors; }
    /// Null when no sensor has the category. Case matters.
    std::shared_ptr<SensorCategory> findCategory(const quor::String& name) const;

  private:
    void clear();
    void add(const std::shared_ptr<SensorLibraryItem>& sensor);
    SensorCategory& findOrCreateCategory(const quor::String& name);

    const std::shared_ptr<SensorCategory> allSensors;
    SensorCategoryModel categoryModel;
    std::unordered_map<quor::String, std::shared_ptr<SensorCategory>> categoriesByName;
};
