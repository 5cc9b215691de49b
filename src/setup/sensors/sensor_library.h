#pragma once

#include <memory>
#include <unordered_map>

#include "framework/base/string.h"
#include "framework/models/random_access_model.h"
#include "setup/store/session.h"

/// A ready-made sensor that can be copied into a setup. It keeps the library's store alive.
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

/// A list of the sensors in a category.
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

/// The ready-made sensors that users can choose from, by category. Only the UI thread may use the library.
class SensorLibrary {
  public:
    /// Returns the program's library. Throws quor::Exception if its file can't be read.
    static SensorLibrary& instance();

    /// Makes an empty library.
    SensorLibrary();

    /// Replaces all sensors by those of a file, which is a store or its XML. Throws quor::Exception for any
    /// other file.
    void load(const quor::String& path);

    /// Returns the categories: first "All", then the others sorted by name.
    SensorCategoryModel& categories() { return categoryModel; }
    /// Returns the category with all sensors.
    SensorCategory& all() { return *allSensors; }
    /// Returns the category with this name, or null.
    std::shared_ptr<SensorCategory> findCategory(const quor::String& name) const;

  private:
    void clear();
    void add(const std::shared_ptr<SensorLibraryItem>& sensor);
    SensorCategory& findOrCreateCategory(const quor::String& name);

    const std::shared_ptr<SensorCategory> allSensors;
    SensorCategoryModel categoryModel;
    std::unordered_map<quor::String, std::shared_ptr<SensorCategory>> categoriesByName;
};
