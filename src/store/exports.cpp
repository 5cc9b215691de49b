#include <algorithm>
#include <new>
#include <utility>

#include "framework/base/narrow_cast.h"
#include "store/block_compression.h"
#include "store/error_texts.h"
#include "store/file_reader.h"
#include "store/file_writer.h"
#include "store/hashes.h"
#include "store/item_search.h"
#include "store/item_values.h"
#include "store/references.h"
#include "store/text_encoding.h"
#include "store/tree_session.h"
#include "store/undo_hook.h"
#include "store/value_stream.h"

// "Undoable" functions hand the call to the session's hook, if there is one. Otherwise they make the change
// themselves. Functions that "record" store their error code in the session. See velmora5.h.

using namespace Velmora5;

namespace {

TreeSession& of(VM5_SessionHandle session) {
    return static_cast<TreeSession&>(*session);
}

Item& of(VM5_ItemHandle item) {
    return static_cast<Item&>(*item);
}

Group& of(VM5_GroupHandle group) {
    return static_cast<Group&>(*group);
}

Value& of(VM5_ValueHandle value) {
    return static_cast<Value&>(*value);
}

ValueStream& of(VM5_StreamHandle stream) {
    return static_cast<ValueStream&>(*stream);
}

/// Returns the hook that receives the session's undoable calls; null without a hook, or while undo is off.
IUndoHook* hookOf(const TreeSession& session) {
    return session.isUndoEnabled ? session.undoHook : nullptr;
}

IUndoHook* hookOf(VM5_ItemHandle item) {
    return hookOf(of(item).session());
}

/// Runs an operation and returns its error code. A FileError is turned into its code.
template <typename Operation>
uint32_t codeOf(Operation operation) {
    try {
        return operation();
    } catch (const FileError& error) {
        return error.code();
    }
}

template <typename Operation>
uint32_t record(TreeSession& session, Operation operation) {
    return session.lastError = codeOf(operation);
}

template <typename Operation>
uint32_t record(VM5_ItemHandle item, Operation operation) {
    return record(of(item).session(), operation);
}

/// Runs the opening or saving of a file, and records any failure.
template <typename Operation>
uint32_t recordFile(TreeSession& session, Operation operation) {
    return record(session, [&]() -> uint32_t {
        try {
            session.lastSystemError = 0;
            return operation();
        } catch (const FileError& error) {
            session.lastSystemError = error.systemCode();
            throw;
        } catch (const std::exception&) {
            return VM5_ERROR_FILE_ACCESS;
        }
    });
}

/// Runs an operation, records the error code of its Outcome, and returns the answer.
template <typename Operation>
auto recordOutcome(TreeSession& session, Operation operation) {
    decltype(operation().answer) answer{};
    record(session, [&] {
        const auto outcome = operation();
        answer = outcome.answer;
        return outcome.error;
    });
    return answer;
}

template <typename Operation>
auto recordOutcome(VM5_ItemHandle item, Operation operation) {
    return recordOutcome(of(item).session(), operation);
}

/// Runs an operation, and records its error code, also for a lack of memory.
template <typename Operation>
uint32_t recordWithMemory(VM5_ItemHandle item, Operation operation) {
    return record(item, [&]() -> uint32_t {
        try {
            return operation();
        } catch (const std::bad_alloc&) {
            return VM5_ERROR_INSUFFICIENT_BUFFER;
        }
    });
}

/// Copies the ids of a list's elements into the caller's array, if it has room for all.
template <typename List, typename Id>
Outcome<uint16_t> listIds(const List& list, Id idOf, uint16_t* ids, uint32_t capacity) {
    const auto count = static_cast<uint16_t>(list.size());
    if (!ids || capacity < list.size()) return {VM5_ERROR_INSUFFICIENT_BUFFER, count};
    for (const auto* element : list) *ids++ = (element->*idOf)();
    return {VM5_ERROR_NONE, count};
}

template <typename List, typename Id>
Outcome<uint16_t> idAt(const List& list, Id idOf, uint32_t index) {
    if (index >= list.size()) return {VM5_ERROR_INVALID_PARAMETER};
    return {VM5_ERROR_NONE, (list[index]->*idOf)()};
}

/// Runs an operation and returns its answer, or `otherwise` when it throws a FileError.
template <typename Operation>
auto answerOr(decltype(std::declval<Operation>()()) otherwise, Operation operation) {
    try {
        return operation();
    } catch (const FileError&) {
        return otherwise;
    }
}

bool compare(uint16_t vid, VM5_ItemHandle item, VM5_ItemHandle other, Comparison areSame) {
    return answerOr(false, [&] { return compareValue(vid, of(item), of(other), areSame); });
}

bool compareAll(VM5_ItemHandle item, VM5_ItemHandle other, Comparison areSame) {
    return answerOr(false, [&] { return compareValues(of(item), of(other), areSame); });
}

} // namespace

// ---- Sessions

VM5_SessionHandle VM5_newSession() {
    try {
        return new TreeSession;
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

uint32_t VM5_addRefCount(VM5_SessionHandle session) {
    return of(session).addReference();
}

uint32_t VM5_remRefCount(VM5_SessionHandle session) {
    const uint32_t left = of(session).removeReference();
    if (left == 0) delete &of(session);
    return left;
}

VM5_ItemHandle VM5_getRoot(VM5_SessionHandle session) {
    return &of(session).root();
}

uint32_t VM5_lastError(VM5_SessionHandle session) {
    return of(session).lastError;
}

const char* VM5_lastErrorString(VM5_SessionHandle session) {
    std::string& text = of(session).lastErrorText;
    text = errorText(of(session).lastError);
    return text.c_str();
}

int32_t VM5_lastSystemError(VM5_SessionHandle session) {
    return of(session).lastSystemError;
}

void VM5_enableUndo(VM5_SessionHandle session, bool enabled) {
    of(session).isUndoEnabled = enabled;
}

bool VM5_isUndoEnabled(VM5_SessionHandle session) {
    return of(session).isUndoEnabled;
}

uint32_t VM5_setUndoHook(VM5_SessionHandle session, VM5_UndoHookHandle hook) {
    if (hook && hook->version() < 0) return VM5_ERROR_INVALID_PARAMETER;
    of(session).undoHook = hook;
    return VM5_ERROR_NONE;
}

VM5_UndoHookHandle VM5_getUndoHook(VM5_SessionHandle session) {
    return of(session).undoHook;
}

uint32_t VM5_enableDeleteItems(VM5_SessionHandle session, bool enabled) {
    if (!session) return VM5_ERROR_INVALID_PARAMETER;
    of(session).destroysItems = enabled;
    return VM5_ERROR_NONE;
}

bool VM5_isDeleteItemsEnabled(VM5_SessionHandle session) {
    return session && of(session).destroysItems;
}

const char* VM5_version() {
    return VARNETH_VERSION;
}

// ---- Files

uint32_t VM5_open(VM5_SessionHandle session, const VM5_FileParams* parameters) {
    return recordFile(of(session), [&] { return openFile(of(session), *parameters); });
}

uint32_t VM5_save(VM5_SessionHandle session, const VM5_FileParams* parameters) {
    return recordFile(of(session), [&] { return saveFile(of(session), *parameters); });
}

uint64_t VM5_saveSize(VM5_SessionHandle session, const VM5_FileParams* parameters) {
    return answerOr(0, [&] { return savedSize(of(session), *parameters); });
}

uint16_t VM5_fileType(VM5_SessionHandle session) {
    return of(session).fileType;
}

bool VM5_isStreamed(VM5_SessionHandle session) {
    return of(session).file != nullptr;
}

uint32_t VM5_moveToRam(VM5_SessionHandle session) {
    return record(of(session), [&] { return of(session).moveToMemory(), VM5_ERROR_NONE; });
}

void VM5_setGlobalTempDir(const char16_t* folder) {
    setTemporaryFolder(utf8FromUtf16(folder));
}

VM5_StreamHandle VM5_createStream(VM5_SessionHandle session) {
    if (!of(session).file) return nullptr;
    try {
        return of(session).streams.emplace_back(std::make_unique<ValueStream>(of(session))).get();
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

uint32_t VM5_readStream(VM5_StreamHandle stream, VM5_ValueHandle value, uint32_t offset, void* buffer,
                        uint32_t length) {
    if (!stream) return VM5_ERROR_REFERENCE_NOT_FOUND;
    return record(of(stream).session, [&] { return readRange(of(value), offset, buffer, length); });
}

void VM5_destroyStream(VM5_StreamHandle stream) {
    if (!stream) return;
    std::erase_if(of(stream).session.streams, [&](const auto& kept) { return kept.get() == stream; });
}

// ---- Items and their groups

VM5_SessionHandle VM5_getItemSession(VM5_ItemHandle item) {
    return &of(item).session();
}

VM5_ItemHandle VM5_getParent(VM5_ItemHandle item) {
    return of(item).parent();
}

VM5_GroupHandle VM5_itemParentGroup(VM5_ItemHandle item) {
    return of(item).group();
}

uint16_t VM5_getTid(VM5_ItemHandle item, int32_t* index) {
    if (index) *index = item ? of(item).position() : -1;
    return item ? of(item).tid() : 0;
}

VM5_GroupHandle VM5_getGroup(VM5_ItemHandle item, uint16_t tid) {
    return of(item).findGroup(tid);
}

VM5_ItemHandle VM5_getItem(VM5_ItemHandle item, uint16_t tid, uint32_t index) {
    const Group* group = of(item).findGroup(tid);
    return group ? group->itemAt(index) : nullptr;
}

uint16_t VM5_getItemCount(VM5_ItemHandle item, uint16_t tid) {
    const Group* group = of(item).findGroup(tid);
    return group ? static_cast<uint16_t>(group->items().size()) : 0;
}

uint16_t VM5_getTypeList(VM5_ItemHandle item, uint16_t* tids, uint32_t capacity) {
    return recordOutcome(item, [&] { return listIds(of(item).groups(), &Group::tid, tids, capacity); });
}

uint16_t VM5_getTypeListItem(VM5_ItemHandle item, uint32_t index) {
    return recordOutcome(item, [&] { return idAt(of(item).groups(), &Group::tid, index); });
}

VM5_ItemHandle VM5_groupParentItem(VM5_GroupHandle group) {
    return &of(group).parent();
}

uint16_t VM5_groupTid(VM5_GroupHandle group) {
    return of(group).tid();
}

uint16_t VM5_groupItemCount(VM5_GroupHandle group) {
    return static_cast<uint16_t>(of(group).items().size());
}

VM5_ItemHandle VM5_groupItem(VM5_GroupHandle group, uint32_t index) {
    return recordOutcome(&of(group).parent(), [&]() -> Outcome<Item*> {
        if (index >= of(group).items().size()) return {VM5_ERROR_INVALID_PARAMETER};
        return {VM5_ERROR_NONE, of(group).items()[index]};
    });
}

int32_t VM5_groupIndex(VM5_GroupHandle group) {
    return of(group).position();
}

uint32_t VM5_moveGroupIndex(VM5_GroupHandle group, uint32_t index) {
    return record(&of(group).parent(), [&] { return of(group).move(index); });
}

uint32_t VM5_appendItems(VM5_ItemHandle item, uint16_t tid, uint32_t count) {
    if (IUndoHook* hook = hookOf(item)) return hook->appendItems(item, tid, count);
    return record(item, [&] { return of(item).appendItems(tid, count); });
}

VM5_ItemHandle VM5_copyItem(VM5_ItemHandle source, VM5_ItemHandle destination) {
    if (IUndoHook* hook = hookOf(destination)) return hook->copyItem(source, destination);
    return recordOutcome(destination, [&]() -> Outcome<Item*> {
        if (of(source).group()) return of(destination).appendCopy(of(source));
        const uint32_t error = of(destination).copyContents(of(source));
        return {error, error ? nullptr : &of(destination)};
    });
}

uint32_t VM5_copyContents(VM5_ItemHandle source, VM5_ItemHandle destination) {
    if (IUndoHook* hook = hookOf(destination)) return hook->copyContents(source, destination);
    return record(destination, [&] { return of(destination).copyContents(of(source)); });
}

uint32_t VM5_moveItem(VM5_ItemHandle item, uint32_t index) {
    if (of(item).checkMove(index)) return record(item, [&] { return of(item).checkMove(index); });
    if (IUndoHook* hook = hookOf(item)) return hook->moveItem(item, index);
    return record(item, [&] { return of(item).move(index); });
}

uint32_t VM5_changeTid(VM5_ItemHandle item, uint16_t tid) {
    if (IUndoHook* hook = hookOf(item)) return hook->changeTid(item, tid);
    return record(item, [&] { return of(item).changeTid(tid); });
}

uint32_t VM5_deleteItem(VM5_ItemHandle item) {
    IUndoHook* hook = hookOf(item);
    if (hook && of(item).group()) return hook->deleteItem(item);
    return record(of(item).session(), [&] { return of(item).remove(); });
}

uint32_t VM5_deleteItems(VM5_ItemHandle item, uint16_t tid) {
    if (VM5_getItemCount(item, tid) == 0) return record(item, [] { return VM5_ERROR_NONE; });
    if (IUndoHook* hook = hookOf(item)) return hook->deleteItems(item, tid);
    return record(item, [&] { return of(item).removeItems(tid); });
}

uint32_t VM5_detachItem(VM5_ItemHandle item) {
    if (IUndoHook* hook = hookOf(item)) return hook->detachItem(item);
    return recordWithMemory(item, [&] { return of(item).detach(); });
}

uint32_t VM5_restoreItem(VM5_ItemHandle item) {
    if (IUndoHook* hook = hookOf(item)) return hook->restoreItem(item);
    return recordWithMemory(item, [&] { return of(item).restore(); });
}

bool VM5_isItemDetached(VM5_ItemHandle item) {
    return of(item).isDetached();
}

void VM5_setClientPtr(VM5_ItemHandle item, void* pointer) {
    of(item).clientPointer = pointer;
}

void* VM5_getClientPtr(VM5_ItemHandle item) {
    return of(item).clientPointer;
}

// ---- Values

uint32_t VM5_vidSize(uint16_t vid, uint32_t length) {
    return static_cast<uint32_t>(storedLength(vid, length));
}

uint16_t VM5_vidType(uint16_t vid) {
    return valueType(vid).code;
}

bool VM5_isVariableSize(uint16_t vid) {
    return valueType(vid).storage == Storage::text;
}

bool VM5_isLongVariableSize(uint16_t vid) {
    return valueType(vid).storage == Storage::longText;
}

uint32_t VM5_getValue(VM5_ItemHandle item, uint16_t vid, void* buffer, uint32_t length) {
    return recordOutcome(item, [&] { return getValue(of(item), vid, buffer, length); });
}

uint32_t VM5_getValueSize(VM5_ItemHandle item, uint16_t vid) {
    return recordOutcome(item, [&] { return valueSize(of(item), vid); });
}

const uint8_t* VM5_getValuePtr(VM5_ItemHandle item, uint16_t vid) {
    return recordOutcome(item, [&]() -> Outcome<const uint8_t*> {
        const Value* value = of(item).findValue(vid);
        if (!value) return {VM5_ERROR_VALUE_NOT_FOUND};
        if (value->isInFile()) return {VM5_ERROR_ITEM_STREAMED};
        return {VM5_ERROR_NONE, value->bytes()};
    });
}

VM5_ValueHandle VM5_valueHandle(VM5_ItemHandle item, uint16_t vid) {
    return recordOutcome(item, [&]() -> Outcome<Value*> {
        Value* value = of(item).findValue(vid);
        return {value ? VM5_ERROR_NONE : VM5_ERROR_VALUE_NOT_FOUND, value};
    });
}

uint16_t VM5_getValueList(VM5_ItemHandle item, uint16_t* vids, uint32_t capacity) {
    return recordOutcome(item, [&] { return listIds(of(item).values(), &Value::vid, vids, capacity); });
}

uint16_t VM5_getValueListItem(VM5_ItemHandle item, uint32_t index) {
    return recordOutcome(item, [&] { return idAt(of(item).values(), &Value::vid, index); });
}

uint32_t VM5_getUtf8(VM5_ItemHandle item, uint16_t vid, char* buffer, uint32_t length) {
    return recordOutcome(item, [&] { return getUtf8(of(item), vid, buffer, length); });
}

uint32_t VM5_getUtf16(VM5_ItemHandle item, uint16_t vid, char16_t* buffer, uint32_t units) {
    return recordOutcome(item, [&] { return getUtf16(of(item), vid, buffer, units); });
}

uint32_t VM5_maybeGetUtf8(VM5_ItemHandle item, uint16_t vid, VM5_TextView* text) {
    return record(item, [&] {
        const Outcome<VM5_TextView> view = viewUtf8(of(item), vid);
        *text = view.answer;
        return view.error;
    });
}

uint32_t VM5_setValue(VM5_ItemHandle item, uint16_t vid, const void* bytes, uint32_t length) {
    if (IUndoHook* hook = hookOf(item)) return hook->setValue(item, vid, bytes, length);
    return record(item, [&] { return setValue(of(item), vid, bytes, length); });
}

uint32_t VM5_setUtf8(VM5_ItemHandle item, uint16_t vid, const char* text) {
    if (IUndoHook* hook = hookOf(item)) return hook->setUtf8(item, vid, text);
    return record(item, [&] { return setUtf8(of(item), vid, text); });
}

uint32_t VM5_setUtf16(VM5_ItemHandle item, uint16_t vid, const char16_t* text) {
    if (IUndoHook* hook = hookOf(item)) return hook->setUtf16(item, vid, text);
    return record(item, [&] { return setUtf16(of(item), vid, text); });
}

uint32_t VM5_insertData(VM5_ItemHandle item, const VM5_FileParams* source, uint64_t offset) {
    if (IUndoHook* hook = hookOf(item)) return hook->insertData(item, source, offset);
    return record(item, [&] { return insertData(of(item), *source, offset); });
}

uint32_t VM5_allocData(VM5_ItemHandle item, uint32_t size) {
    if (IUndoHook* hook = hookOf(item)) return hook->allocData(item, size);
    return record(item, [&] { return allocData(of(item), size); });
}

uint32_t VM5_deleteValue(VM5_ItemHandle item, uint16_t vid) {
    if (IUndoHook* hook = hookOf(item)) return hook->deleteValue(item, vid);
    return record(item, [&] { return of(item).removeValue(vid); });
}

uint32_t VM5_copyValue(uint16_t vid, VM5_ItemHandle source, VM5_ItemHandle destination) {
    if (IUndoHook* hook = hookOf(destination)) return hook->copyValue(vid, source, destination);
    return record(destination, [&] { return copyValue(vid, of(source), of(destination)); });
}

uint32_t VM5_copyValues(VM5_ItemHandle source, VM5_ItemHandle destination) {
    if (IUndoHook* hook = hookOf(destination)) return hook->copyValues(source, destination);
    return record(destination, [&] { return copyValues(of(source), of(destination)); });
}

uint32_t VM5_readValue(VM5_SessionHandle, VM5_ValueHandle value, uint32_t offset, void* buffer,
                       uint32_t length) {
    return codeOf([&] { return readRange(of(value), offset, buffer, length); });
}

uint32_t VM5_writeValue(VM5_SessionHandle session, VM5_ValueHandle value, uint32_t offset, const void* bytes,
                        uint32_t length) {
    if (IUndoHook* hook = hookOf(of(session))) return hook->writeValue(session, value, offset, bytes, length);
    return codeOf([&] { return writeRange(of(value), offset, bytes, length); });
}

bool VM5_isValueEqual(uint16_t vid, VM5_ItemHandle item, VM5_ItemHandle other) {
    return compare(vid, item, other, areEqual);
}

bool VM5_isValueEquivalent(uint16_t vid, VM5_ItemHandle item, VM5_ItemHandle other) {
    return compare(vid, item, other, areEquivalent);
}

bool VM5_areValuesEqual(VM5_ItemHandle item, VM5_ItemHandle other) {
    return compareAll(item, other, areEqual);
}

bool VM5_areValuesEquivalent(VM5_ItemHandle item, VM5_ItemHandle other) {
    return compareAll(item, other, areEquivalent);
}

uint32_t VM5_moveItemToRam(VM5_ItemHandle item) {
    return record(item, [&] { return of(item).loadValues(), VM5_ERROR_NONE; });
}

// ---- Finding

VM5_ItemHandle VM5_find(VM5_ItemHandle item, uint16_t tid, uint16_t vid, const void* key) {
    return recordOutcome(item, [&] { return findBelow(of(item), {tid, vid, key, false}); });
}

VM5_ItemHandle VM5_findShallow(VM5_ItemHandle item, uint16_t tid, uint16_t vid, const void* key) {
    return recordOutcome(item, [&] { return findChild(of(item), {tid, vid, key, false}); });
}

VM5_ItemHandle VM5_findUtf8(VM5_ItemHandle item, uint16_t tid, uint16_t vid, const char* key) {
    return recordOutcome(item, [&] { return findBelow(of(item), {tid, vid, key, true}); });
}

VM5_ItemHandle VM5_findShallowUtf8(VM5_ItemHandle item, uint16_t tid, uint16_t vid, const char* key) {
    return recordOutcome(item, [&] { return findChild(of(item), {tid, vid, key, true}); });
}

VM5_ItemHandle VM5_findUtf16(VM5_ItemHandle item, uint16_t tid, uint16_t vid, const char16_t* key) {
    return VM5_findUtf8(item, tid, vid, utf8FromUtf16(key).c_str());
}

VM5_ItemHandle VM5_findShallowUtf16(VM5_ItemHandle item, uint16_t tid, uint16_t vid, const char16_t* key) {
    return VM5_findShallowUtf8(item, tid, vid, utf8FromUtf16(key).c_str());
}

bool VM5_containsUtf8ForVid(VM5_SessionHandle session, uint16_t vid, const char* text) {
    return VM5_containsUtf8ForTidAndVid(session, 0, vid, text);
}

bool VM5_containsUtf8ForTidAndVid(VM5_SessionHandle session, uint16_t tid, uint16_t vid, const char* text) {
    return answerOr(false, [&] { return containsText(of(session), tid, vid, text); });
}

bool VM5_isQuickFind(uint16_t tid) {
    return isQuickFind(tid);
}

// ---- References and bookmarks

VM5_ItemHandle VM5_createReference(VM5_ItemHandle item, uint16_t number, uint16_t keyVid,
                                   VM5_ItemHandle target) {
    if (IUndoHook* hook = hookOf(item)) return hook->createReference(item, number, keyVid, target);
    return recordOutcome(item, [&] { return createReference(of(item), number, keyVid, of(target)); });
}

uint32_t VM5_removeReference(VM5_ItemHandle item, uint16_t number) {
    if (IUndoHook* hook = hookOf(item)) return hook->removeReference(item, number);
    return record(item, [&] { return removeReference(of(item), number); });
}

VM5_ItemHandle VM5_getReference(VM5_ItemHandle item, uint16_t number) {
    return recordOutcome(item, [&] { return followReference(of(item), number); });
}

VM5_ItemHandle VM5_getReferenceSubtree(VM5_ItemHandle item, uint16_t number, VM5_ItemHandle subtreeRoot) {
    return recordOutcome(
        item, [&] { return followReference(of(item), number, static_cast<const Item*>(subtreeRoot)); });
}

uint16_t VM5_getReferenceVid(VM5_ItemHandle item, uint16_t number) {
    return recordOutcome(item, [&] { return referenceKey(of(item), number); });
}

uint32_t VM5_findAllReferences(VM5_ItemHandle target, const VM5_ItemHandle** references, int32_t* count,
                               VM5_ItemHandle subtreeRoot) {
    auto& found = of(target).session().foundReferences;
    found.clear();
    const uint32_t error = record(target, [&] {
        const std::vector<Item*> all = referencesTo(of(target), static_cast<const Item*>(subtreeRoot));
        found.assign(all.begin(), all.end());
        return VM5_ERROR_NONE;
    });
    if (references) *references = found.data();
    if (count) *count = static_cast<int32_t>(found.size());
    return error;
}

int32_t VM5_createBookmark(VM5_ItemHandle item) {
    return of(item).session().createBookmark(of(item));
}

VM5_ItemHandle VM5_getBookmark(VM5_SessionHandle session, int32_t number) {
    return of(session).bookmark(number);
}

uint32_t VM5_removeBookmark(VM5_SessionHandle session, int32_t number) {
    return record(of(session), [&] {
        return of(session).removeBookmark(number) ? VM5_ERROR_NONE : VM5_ERROR_BOOKMARK_NOT_FOUND;
    });
}

// ---- Hashes

uint64_t VM5_getValueHash(VM5_ItemHandle item, uint16_t vid) {
    Value* value = of(item).findValue(vid);
    return value ? answerOr(0, [&] { return valueHash(*value); }) : 0;
}

uint64_t VM5_getValuesHash(VM5_ItemHandle item) {
    return answerOr(0, [&] { return valuesHash(of(item)); });
}

uint64_t VM5_getTreeHash(VM5_ItemHandle item) {
    return answerOr(0, [&] { return treeHash(of(item)); });
}

uint64_t VM5_getTreeHashForTid(VM5_ItemHandle item, uint16_t tid) {
    Group* group = of(item).findGroup(tid);
    return group ? answerOr(0, [&] { return groupHash(*group); }) : 0;
}

uint64_t VM5_getRootHash(VM5_SessionHandle session) {
    return VM5_getTreeHash(VM5_getRoot(session));
}

void VM5_invalidateValueHash(VM5_ItemHandle item, uint16_t vid) {
    Value* value = of(item).findValue(vid);
    if (!value) return;
    FindIndex& index = of(item).session().index;
    index.valueLeaving(*value);
    value->hash = 0;
    index.valueArrived(*value);
}

uint64_t VM5_makeValueHash(uint16_t vid, const void* bytes, uint32_t length) {
    const size_t stored = isText(vid) ? std::min<size_t>(length, longestContent(vid)) : length;
    return hashOf({static_cast<const char*>(bytes), stored});
}

uint64_t VM5_makeValueHashUtf8(uint16_t vid, const char* text) {
    return textHash(vid, text);
}

uint64_t VM5_makeValueHashUtf16(VM5_SessionHandle, uint16_t vid, const char16_t* text) {
    return textHash(vid, utf8FromUtf16(text));
}

uint32_t VM5_getBlockInfo(VM5_ItemHandle item, VM5_BlockInfo* info) {
    Item& block = of(item);
    *info = {block.fileOffset, block.storedBlockLength, block.bodyLength() + 4, block.bodyLength(), 0, 0, {}};
    return codeOf([&] {
        info->valuesHash = valuesHash(block);
        info->treeHash = treeHash(block);
        return VM5_ERROR_NONE;
    });
}

uint32_t VM5_checkIntegrity(VM5_SessionHandle session, uint32_t* count) {
    if (count) *count = 0;
    return record(of(session), [&] {
        const Outcome<uint32_t> check = checkReferences(of(session).root());
        if (count) *count = check.answer;
        return check.error;
    });
}

// ---- Blocks of bytes

uint32_t VM5_compress(const void* source, void* destination, uint32_t length) {
    return quor::narrow_cast<uint32_t>(
        compress({static_cast<const uint8_t*>(source), length}, static_cast<uint8_t*>(destination)));
}

uint32_t VM5_decompress(const void* compressed, void* destination, uint32_t length) {
    return quor::narrow_cast<uint32_t>(
        decompress({static_cast<const uint8_t*>(compressed), length}, static_cast<uint8_t*>(destination)));
}
