#pragma once

#include <string>
#include <string_view>

namespace quor {

class Archive;

/// Keeps an archive in a child element as long as this object exists. False if there is no such element.
class ArchiveScope {
  public:
    ArchiveScope(std::string_view name, Archive& archive);
    ArchiveScope(const ArchiveScope&) = delete;
    ArchiveScope& operator=(const ArchiveScope&) = delete;
    ~ArchiveScope();

    explicit operator bool() const { return entered; }

  private:
    Archive& archive;
    const bool entered;
};

/// Keeps an archive in an attribute of the current element as long as this object exists. False if there is
/// no such attribute.
class ArchiveValueScope {
  public:
    ArchiveValueScope(std::string_view name, Archive& archive);
    ArchiveValueScope(const ArchiveValueScope&) = delete;
    ArchiveValueScope& operator=(const ArchiveValueScope&) = delete;
    ~ArchiveValueScope();

    explicit operator bool() const { return entered; }

  private:
    Archive& archive;
    const bool entered;
};

/// Visits the child elements with one name, in their order. When storing, each call of `next` creates an
/// element.
///
///     for (ArchiveSection item("item", archive); item.next();) archive.serialize(...);
class ArchiveSection {
  public:
    ArchiveSection(std::string_view name, Archive& archive) : name(name), archive(archive) {}
    ArchiveSection(const ArchiveSection&) = delete;
    ArchiveSection& operator=(const ArchiveSection&) = delete;
    ~ArchiveSection();

    /// Leaves the current element, if any, and enters the next one. Returns false if there is none.
    bool next();
    /// Returns how many elements were entered so far.
    int count() const { return enteredCount; }

  private:
    const std::string name;
    Archive& archive;
    bool entered = false;
    int enteredCount = 0;
};

} // namespace quor
