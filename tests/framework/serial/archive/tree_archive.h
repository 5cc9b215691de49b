/*
 * Keeps a structured archive as a tree of nodes that the caller owns and can inspect. The current
 * place is a path of child indexes from the root, plus an optional attribute, and reading and
 * writing act on whatever that place is. Storing appends children; loading looks for them by name
 * and counts the levels that were not found, so enterElement and leaveElement pair up in either
 * case.
 */
#pragma once

#include <map>
#include <string>
#include <vector>

#include "framework/serial/archive/archive.h"

/// The smallest structured archive, over a tree that a test looks into.
class TreeArchive : public quor::Archive {
  public:
    struct Node {
        std::string name;
        std::string text;
        std::map<std::string, std::string> attributes;
        std::vector<Node> children;
    };

    enum class Numbers { strict, lenient };

    TreeArchive(Node& root, quor::ArchiveMode mode, Numbers numbers = Numbers::strict)
        : Archive(mode, numbers == Numbers::strict ? UnreadableNumbers::refused : UnreadableNumbers::ignored),
          root(root) {}

    // Inside a missing element there is no value, which differs from an element with empty text.
    std::optional<std::string> readUtf8() override {
        if (missing > 0) return std::nullopt;
        return attribute.empty() ? node().text : node().attributes.at(attribute);
    }
    void writeUtf8(std::string_view text) override {
        (attribute.empty() ? node().text : node().attributes[attribute]) = text;
    }

    bool isStructured() const override { return true; }
    bool enterElement(std::string_view name) override {
        if (!isLoading()) {
            // The index is taken before the child exists, so the path points one past the end
            // until the next line appends it. By then the path is already one level deeper, hence
            // parent().
            path.push_back({node().children.size(), {}});
            parent().children.push_back({std::string(name), {}, {}, {}});
            return true;
        }
        // The position is kept per name, so repeated calls walk through the siblings: with
        // children a, b, a, entering "a" gives 0, then 2, then nothing.
        for (std::size_t& next = nextOf(name); missing == 0 && next < node().children.size(); ++next) {
            if (node().children[next].name != name) continue;
            path.push_back({next++, {}});
            return true;
        }
        // A failed entry still counts as a level, so leaveElement has to be called after it as
        // well.
        ++missing;
        return false;
    }
    void leaveElement() override {
        if (missing > 0)
            --missing;
        else
            path.pop_back();
    }
    // Unlike an element, an attribute that is not found changes no state and needs no leaving.
    bool enterAttribute(std::string_view name) override {
        const bool exists = !isLoading() || (missing == 0 && node().attributes.contains(std::string(name)));
        if (exists) attribute = name;
        return exists;
    }
    bool inAttribute() const override { return !attribute.empty(); }
    void leaveAttribute() override { attribute.clear(); }

    // Returns to its earlier value when each entry has been left, found or not.
    std::size_t depth() const { return path.size() + missing; }

  private:
    struct Step {
        std::size_t child;
        std::map<std::string, std::size_t, std::less<>> next;
    };

    // Walks from the root each time, since pointers to nodes would dangle when a vector of
    // children grows.
    Node& at(std::size_t depth) {
        Node* found = &root;
        for (std::size_t i = 0; i < depth; ++i) found = &found->children[path[i].child];
        return *found;
    }
    Node& node() { return at(path.size()); }
    Node& parent() { return at(path.size() - 1); }
    // The positions belong to the step of the enclosing element, so entering that element anew
    // starts its children from the beginning.
    std::size_t& nextOf(std::string_view name) {
        return (path.empty() ? nextOfRoot : path.back().next)[std::string(name)];
    }

    Node& root;
    std::map<std::string, std::size_t, std::less<>> nextOfRoot;
    std::vector<Step> path;
    std::size_t missing = 0;
    std::string attribute;
};
