#ifndef VELMORA5_H
#define VELMORA5_H

/*
 * Files of typed items and values. This header compiles as C.
 *
 * A session holds one tree. Its items carry values, each under a value number (VID), and child items, grouped
 * by type number (TID). VIDs are 1000 to 13999, TIDs all other numbers. Only the root has the TID 0.
 *
 * Sessions and all in them belong to one thread at a time. Only VM5_addRefCount, VM5_remRefCount,
 * VM5_readStream and the functions that take no handle may run beside other calls.
 *
 * Handles are never null unless a function says so. A handle of a destroyed object must not be used again.
 *
 * "Records" means that the call stores its error code in the session, 0 for success. VM5_lastError returns
 * the code. "Undoable" means that the session's hook gets the call, if there is a hook and undo is enabled.
 * Nothing is recorded then.
 */

#include <stdbool.h>
#include <stddef.h>
#include <stdint.h>
#ifndef __cplusplus
#include <uchar.h>
#endif

#if defined(__GNUC__)
#define VM5_API __attribute__((visibility("default")))
#else
#define VM5_API
#endif

typedef struct VM5_Session* VM5_SessionHandle;
typedef struct VM5_Item* VM5_ItemHandle;
typedef struct VM5_Group* VM5_GroupHandle;
typedef struct VM5_Value* VM5_ValueHandle;
typedef struct VM5_Stream* VM5_StreamHandle;

#ifdef __cplusplus
namespace Velmora5 {
class IUndoHook; /* undo_hook.h */
using SessionHandle = VM5_SessionHandle;
using ItemHandle = VM5_ItemHandle;
using GroupHandle = VM5_GroupHandle;
using ValueHandle = VM5_ValueHandle;
using StreamHandle = VM5_StreamHandle;
} // namespace Velmora5
typedef Velmora5::IUndoHook* VM5_UndoHookHandle;
extern "C" {
#else
typedef struct VM5_UndoHook* VM5_UndoHookHandle;
#endif

/* The error codes that calls return or record. The comments below name them by number. VM5_lastErrorString
   returns their texts. */
enum VM5_Error {
    VM5_ERROR_NONE = 0,
    VM5_ERROR_FILE_ACCESS = 1,
    VM5_ERROR_UNKNOWN_FILE_TYPE = 2,
    VM5_ERROR_NO_DEFAULT_SESSION = 3,
    VM5_ERROR_INVALID_SESSION = 4,
    VM5_ERROR_TYPE_NOT_FOUND = 5,
    VM5_ERROR_SEEK_PAST_END = 6,
    VM5_ERROR_VALUE_NOT_FOUND = 7,
    VM5_ERROR_SEEK_BEFORE_START = 8,
    VM5_ERROR_FILE_NOT_FOUND = 9,
    VM5_ERROR_BLOCK_NOT_FOUND = 10,
    VM5_ERROR_REFERENCE_NOT_FOUND = 11,
    VM5_ERROR_INVALID_COUNT = 12,
    VM5_ERROR_BOOKMARK_NOT_FOUND = 13,
    VM5_ERROR_WRONG_EXPORT_TYPE = 14,
    VM5_ERROR_RATE_OUT_OF_RANGE = 15,
    VM5_ERROR_UNKNOWN_DATA_SIZE = 16,
    VM5_ERROR_NOT_A_LOGGER = 17,
    VM5_ERROR_RECORD_TABLE = 18,
    VM5_ERROR_FLASH_CARD_RATE = 19,
    VM5_ERROR_INSUFFICIENT_BUFFER = 21,
    VM5_ERROR_ITEM_STREAMED = 22,
    VM5_ERROR_INVALID_PARAMETER = 23,
    VM5_ERROR_WRONG_PASSWORD = 24,
    VM5_ERROR_FILE_IN_USE = 25
};

/* The types of files that VM5_fileType returns. */
enum VM5_FileType {
    VM5_FILE_TYPE_STORE = 0,
    VM5_FILE_TYPE_LOGGER_SETUP_1 = 1,
    VM5_FILE_TYPE_LOGGER_DATA_1 = 2,
    VM5_FILE_TYPE_DISPLAY = 5,
    VM5_FILE_TYPE_INI = 7,
    VM5_FILE_TYPE_DEVICE_IMAGE = 10,
    VM5_FILE_TYPE_LOGGER_SETUP_2 = 13,
    VM5_FILE_TYPE_LOGGER_DATA_2 = 14,
    VM5_FILE_TYPE_UNKNOWN = 20,
    VM5_FILE_TYPE_ENCIPHERED = 21
};

/* Set one of the first four flags: it tells what the source of VM5_FileParams is. The others tell how the
   source is used. */
enum VM5_FileFlag {
    VM5_FILE_NAME = 0x01,       /* source is a file name in UTF-8 */
    VM5_FILE_NAME_UTF16 = 0x02, /* source is a file name in UTF-16 */
    VM5_FILE_DESCRIPTOR = 0x04, /* source is an open file descriptor, cast to a pointer */
    VM5_FILE_MEMORY = 0x08,     /* source is a block of size bytes, read or written in place */
    VM5_FILE_BODY_ONLY = 0x10,  /* the tree alone, without the magic number of a file */
    VM5_FILE_KEEP_OPEN = 0x20   /* VM5_open: leave long values in the file until they are needed */
};

enum VM5_FileOptionKind {
    VM5_OPTION_NAME = 1,     /* a text that stands in the clear in an enciphered file */
    VM5_OPTION_PASSWORD = 2, /* needed to open an enciphered file, and for VM5_OPTION_ENCIPHER */
    VM5_OPTION_ENCIPHER = 3  /* VM5_save: enciphers unless length is 0 */
};

typedef struct VM5_FileOption {
    uint32_t kind; /* VM5_FileOptionKind */
    uint32_t length;
    const void* data;
} VM5_FileOption;

typedef struct VM5_FileOptions {
    uint32_t count;
    const VM5_FileOption* entries;
} VM5_FileOptions;

/* A file to open or save, or the data that VM5_insertData puts into an item. */
typedef struct VM5_FileParams {
    uint32_t flags;                 /* VM5_FileFlag */
    uint64_t size;                  /* of a memory block, or of the data to insert */
    const void* source;             /* as the flags say; VM5_save writes into a memory block */
    VM5_ItemHandle item;            /* the item to save, null for the whole tree; null for other calls */
    const VM5_FileOptions* options; /* for enciphered files, or null */
} VM5_FileParams;

typedef struct VM5_BlockInfo {
    uint64_t fileOffset; /* of the item's body in the file that it was read from; 0 if made in memory */
    uint64_t storedBlockLength;  /* the body's length, as the file tells it; 0 if made in memory */
    uint64_t currentBlockLength; /* what the item takes in a file now */
    uint64_t bodyLength;         /* the same without its length field */
    uint64_t valuesHash;
    uint64_t treeHash;
    uint64_t reserved[5];
} VM5_BlockInfo;

/* A text inside a value, without its closing NUL. */
typedef struct VM5_TextView {
    const char* begin;
    const char* end;
} VM5_TextView;

/* ---- Sessions ---- */

/* Returns a session with an empty root item and the reference count 0; null if there is too little memory. */
VM5_API VM5_SessionHandle VM5_newSession(void);
/* These two return the new count. At 0, VM5_remRefCount destroys the session with all that is in it. */
VM5_API uint32_t VM5_addRefCount(VM5_SessionHandle session);
/* Throws std::runtime_error if the count is 0 already. */
VM5_API uint32_t VM5_remRefCount(VM5_SessionHandle session);
VM5_API VM5_ItemHandle VM5_getRoot(VM5_SessionHandle session);

VM5_API uint32_t VM5_lastError(VM5_SessionHandle session);
/* Returns the last error's text, such as "Velmora Error 7: The specified value could not be found". It is
   valid until this function is called again for the session. */
VM5_API const char* VM5_lastErrorString(VM5_SessionHandle session);
/* Returns the system's error number (errno) if the system refused the last opening or saving; otherwise 0. */
VM5_API int32_t VM5_lastSystemError(VM5_SessionHandle session);

VM5_API void VM5_enableUndo(VM5_SessionHandle session, bool enabled);
VM5_API bool VM5_isUndoEnabled(VM5_SessionHandle session);
/* Sets the hook, which the session doesn't own. Null removes the hook. */
VM5_API uint32_t VM5_setUndoHook(VM5_SessionHandle session, VM5_UndoHookHandle hook);
VM5_API VM5_UndoHookHandle VM5_getUndoHook(VM5_SessionHandle session);

/* These set and return whether removed items are destroyed. Otherwise they are only detached, so that
   VM5_restoreItem can bring them back. The default is true. */
VM5_API uint32_t VM5_enableDeleteItems(VM5_SessionHandle session, bool enabled);
VM5_API bool VM5_isDeleteItemsEnabled(VM5_SessionHandle session);

/* ---- Files ---- */

/* Replaces the session's tree by that of a file. A descriptor is closed once all values are in memory. If
   that never happens, the caller has to close it. Records. */
VM5_API uint32_t VM5_open(VM5_SessionHandle session, const VM5_FileParams* parameters);
/* Saves the tree or an item. A file that is given by its name is replaced as a whole, or stays as it was.
   Records. */
VM5_API uint32_t VM5_save(VM5_SessionHandle session, const VM5_FileParams* parameters);
/* Returns how many bytes VM5_save would write. */
VM5_API uint64_t VM5_saveSize(VM5_SessionHandle session, const VM5_FileParams* parameters);
/* Returns the VM5_FileType of the file that was opened last. After VM5_save, the type is VM5_FILE_TYPE_STORE
   or VM5_FILE_TYPE_ENCIPHERED. */
VM5_API uint16_t VM5_fileType(VM5_SessionHandle session);
/* True while the session reads values from its file. */
VM5_API bool VM5_isStreamed(VM5_SessionHandle session);
/* Loads all values into memory, and closes the file. If a value can't be read, returns 1, and the file stays
   open. Records. */
VM5_API uint32_t VM5_moveToRam(VM5_SessionHandle session);
/* Sets the folder for temporary files; empty for the system's own. */
VM5_API void VM5_setGlobalTempDir(const char16_t* folder);

/* Returns a stream with which one thread reads values from the session's open file, while other threads use
   streams of their own. Returns null if no file is open. */
VM5_API VM5_StreamHandle VM5_createStream(VM5_SessionHandle session);
/* Reads a range of a value's stored bytes, its length field included. Returns 11 for a null stream.
   Records. */
VM5_API uint32_t VM5_readStream(VM5_StreamHandle stream, VM5_ValueHandle value, uint32_t offset, void* buffer,
                                uint32_t length);
VM5_API void VM5_destroyStream(VM5_StreamHandle stream);

/* ---- Items and their groups ---- */

VM5_API VM5_SessionHandle VM5_getItemSession(VM5_ItemHandle item);
/* Returns null for the root. */
VM5_API VM5_ItemHandle VM5_getParent(VM5_ItemHandle item);
VM5_API VM5_GroupHandle VM5_itemParentGroup(VM5_ItemHandle item);
/* Returns the item's TID; 0 for a null item. Unless `index` is null, sets it to the item's position in its
   group. */
VM5_API uint16_t VM5_getTid(VM5_ItemHandle item, int32_t* index);
/* Returns the group of the item's children with this TID; null if there is none. */
VM5_API VM5_GroupHandle VM5_getGroup(VM5_ItemHandle item, uint16_t tid);
/* Returns the child with this TID at an index, or the last one if the index is past the end. Returns null if
   there are no such children. */
VM5_API VM5_ItemHandle VM5_getItem(VM5_ItemHandle item, uint16_t tid, uint32_t index);
VM5_API uint16_t VM5_getItemCount(VM5_ItemHandle item, uint16_t tid);
/* Returns the number of the item's groups. Writes their TIDs if the array has room for all; otherwise records
   21. */
VM5_API uint16_t VM5_getTypeList(VM5_ItemHandle item, uint16_t* tids, uint32_t capacity);
/* Returns the TID of the group at an index. Past the end, returns 0 and records 23. */
VM5_API uint16_t VM5_getTypeListItem(VM5_ItemHandle item, uint32_t index);

VM5_API VM5_ItemHandle VM5_groupParentItem(VM5_GroupHandle group);
VM5_API uint16_t VM5_groupTid(VM5_GroupHandle group);
VM5_API uint16_t VM5_groupItemCount(VM5_GroupHandle group);
/* Returns the item at an index. Past the end, returns null and records 23. */
VM5_API VM5_ItemHandle VM5_groupItem(VM5_GroupHandle group, uint32_t index);
/* Returns the group's position among its parent's groups; -1 for a detached group. */
VM5_API int32_t VM5_groupIndex(VM5_GroupHandle group);
/* Moves the group to this position among its parent's groups. Records, but isn't undoable. */
VM5_API uint32_t VM5_moveGroupIndex(VM5_GroupHandle group, uint32_t index);

/* All functions from here to VM5_restoreItem are undoable and record. */
/* Appends empty items. Returns 12 if the group would get more than 65535 items. */
VM5_API uint32_t VM5_appendItems(VM5_ItemHandle item, uint16_t tid, uint32_t count);
/* Copies an item with all in it into the destination, and returns the copy. If the source is a root, copies
   only its contents, and returns the destination. Returns null if copying fails. */
VM5_API VM5_ItemHandle VM5_copyItem(VM5_ItemHandle source, VM5_ItemHandle destination);
/* Sets all values of the source on the destination and appends copies of its children. */
VM5_API uint32_t VM5_copyContents(VM5_ItemHandle source, VM5_ItemHandle destination);
VM5_API uint32_t VM5_moveItem(VM5_ItemHandle item, uint32_t index);
/* Moves the item to the end of its parent's group of another TID. */
VM5_API uint32_t VM5_changeTid(VM5_ItemHandle item, uint16_t tid);
/* Destroys or detaches an item, as VM5_enableDeleteItems has set. A detached item is always destroyed. */
VM5_API uint32_t VM5_deleteItem(VM5_ItemHandle item);
VM5_API uint32_t VM5_deleteItems(VM5_ItemHandle item, uint16_t tid);
/* Takes an item out of the tree; its handle stays valid. */
VM5_API uint32_t VM5_detachItem(VM5_ItemHandle item);
/* Puts a detached item back, at the end of its group. */
VM5_API uint32_t VM5_restoreItem(VM5_ItemHandle item);

/* True if the item, or an item above it, is detached. */
VM5_API bool VM5_isItemDetached(VM5_ItemHandle item);
/* A pointer that the caller keeps with an item; null at first. */
VM5_API void VM5_setClientPtr(VM5_ItemHandle item, void* pointer);
VM5_API void* VM5_getClientPtr(VM5_ItemHandle item);

/* ---- Values ---- */

/* Returns how many bytes a value with a content of this length takes in a file, without its VID. The length
   matters only for texts and VID_DATA. */
VM5_API uint32_t VM5_vidSize(uint16_t vid, uint32_t length);
/* Returns the type of a VID's values: 1 flag; 2, 3 and 4 integers of 8, 16 and 32 bits; 5 double; 6 date; 7
   text; 8 long text; 9 raw data; 10 record address; 11 version; 12 integer of 64 bits; 0 unknown. */
VM5_API uint16_t VM5_vidType(uint16_t vid);
/* True if the VID's values are texts of up to 255 bytes. */
VM5_API bool VM5_isVariableSize(uint16_t vid);
/* True if the VID's values are texts of up to 65535 bytes. */
VM5_API bool VM5_isLongVariableSize(uint16_t vid);

/* All functions from here to VM5_maybeGetUtf8 record. The error code is 7 if the item doesn't have the
   value. */
/* Returns the size of a value's content. Copies the content if the buffer is large enough; otherwise records
   21. */
VM5_API uint32_t VM5_getValue(VM5_ItemHandle item, uint16_t vid, void* buffer, uint32_t length);
VM5_API uint32_t VM5_getValueSize(VM5_ItemHandle item, uint16_t vid);
/* Returns the stored bytes, length field included. They are valid until the value changes. While they are in
   the file, returns null and records 22. */
VM5_API const uint8_t* VM5_getValuePtr(VM5_ItemHandle item, uint16_t vid);
VM5_API VM5_ValueHandle VM5_valueHandle(VM5_ItemHandle item, uint16_t vid);
/* Returns the number of the item's values. Writes their VIDs if the array has room for all; otherwise records
   21. */
VM5_API uint16_t VM5_getValueList(VM5_ItemHandle item, uint16_t* vids, uint32_t capacity);
/* Returns the VID of the value at an index. Past the end, returns 0 and records 23. */
VM5_API uint16_t VM5_getValueListItem(VM5_ItemHandle item, uint32_t index);
/* These return the length of a text with its NUL, in units of the buffer. They copy the text if the buffer is
   large enough; otherwise they record 21. */
VM5_API uint32_t VM5_getUtf8(VM5_ItemHandle item, uint16_t vid, char* buffer, uint32_t length);
VM5_API uint32_t VM5_getUtf16(VM5_ItemHandle item, uint16_t vid, char16_t* buffer, uint32_t units);
/* Sets `text` to the characters of a text that is stored as UTF-8. They are valid until the value changes.
   Returns 14 for a text that is stored otherwise. */
VM5_API uint32_t VM5_maybeGetUtf8(VM5_ItemHandle item, uint16_t vid, VM5_TextView* text);

/* All functions from here to VM5_copyValues are undoable and record. */
/* Sets a value's content. The length is ignored for types of a fixed size. If the length is 0, a text ends
   with its NUL. If `bytes` is null, a text stays as it is, and any other value only gets its new size. */
VM5_API uint32_t VM5_setValue(VM5_ItemHandle item, uint16_t vid, const void* bytes, uint32_t length);
/* Returns 16 if the text was cut to fit. */
VM5_API uint32_t VM5_setUtf8(VM5_ItemHandle item, uint16_t vid, const char* text);
/* Like VM5_setUtf8, but also returns 0 for a text that was cut. */
VM5_API uint32_t VM5_setUtf16(VM5_ItemHandle item, uint16_t vid, const char16_t* text);
/* Sets VID_DATA and VID_DATA_SIZE from a memory block or a file. A file is read, from the offset on, whenever
   the data are asked for. */
VM5_API uint32_t VM5_insertData(VM5_ItemHandle item, const VM5_FileParams* source, uint64_t offset);
VM5_API uint32_t VM5_allocData(VM5_ItemHandle item, uint32_t size);
VM5_API uint32_t VM5_deleteValue(VM5_ItemHandle item, uint16_t vid);
VM5_API uint32_t VM5_copyValue(uint16_t vid, VM5_ItemHandle source, VM5_ItemHandle destination);
VM5_API uint32_t VM5_copyValues(VM5_ItemHandle source, VM5_ItemHandle destination);

/* These read and write a range of a value's stored bytes, its length field included. Neither records. Writing
   is undoable. */
VM5_API uint32_t VM5_readValue(VM5_SessionHandle session, VM5_ValueHandle value, uint32_t offset,
                               void* buffer, uint32_t length);
VM5_API uint32_t VM5_writeValue(VM5_SessionHandle session, VM5_ValueHandle value, uint32_t offset,
                                const void* bytes, uint32_t length);

/* True if both items have the value, and it is the same. Equivalent texts may differ in whether they are
   marked as UTF-8. */
VM5_API bool VM5_isValueEqual(uint16_t vid, VM5_ItemHandle item, VM5_ItemHandle other);
VM5_API bool VM5_isValueEquivalent(uint16_t vid, VM5_ItemHandle item, VM5_ItemHandle other);
/* True if both items have the same values, in any order. */
VM5_API bool VM5_areValuesEqual(VM5_ItemHandle item, VM5_ItemHandle other);
VM5_API bool VM5_areValuesEquivalent(VM5_ItemHandle item, VM5_ItemHandle other);

/* Loads the values of the item and of all below it. Records. */
VM5_API uint32_t VM5_moveItemToRam(VM5_ItemHandle item);

/* ---- Finding ---- */

/* These return the first child that has this TID and this value; for VID 0, the first child with this TID.
   They return null if there is none. The functions without "Shallow" in their names also search below the
   children. All record. */
VM5_API VM5_ItemHandle VM5_find(VM5_ItemHandle item, uint16_t tid, uint16_t vid, const void* key);
VM5_API VM5_ItemHandle VM5_findShallow(VM5_ItemHandle item, uint16_t tid, uint16_t vid, const void* key);
VM5_API VM5_ItemHandle VM5_findUtf8(VM5_ItemHandle item, uint16_t tid, uint16_t vid, const char* key);
VM5_API VM5_ItemHandle VM5_findShallowUtf8(VM5_ItemHandle item, uint16_t tid, uint16_t vid, const char* key);
VM5_API VM5_ItemHandle VM5_findUtf16(VM5_ItemHandle item, uint16_t tid, uint16_t vid, const char16_t* key);
VM5_API VM5_ItemHandle VM5_findShallowUtf16(VM5_ItemHandle item, uint16_t tid, uint16_t vid,
                                            const char16_t* key);

/* True if an item of the session has this text as its value. If the TID isn't 0, only items of this TID
   count. */
VM5_API bool VM5_containsUtf8ForVid(VM5_SessionHandle session, uint16_t vid, const char* text);
VM5_API bool VM5_containsUtf8ForTidAndVid(VM5_SessionHandle session, uint16_t tid, uint16_t vid,
                                          const char* text);
VM5_API bool VM5_isQuickFind(uint16_t tid);

/* ---- References: numbered links that name other items by their TIDs and a value ---- */

/* Adds or replaces the reference with this number, and returns the reference's own item. Returns null if the
   target doesn't have the value. Undoable, records. */
VM5_API VM5_ItemHandle VM5_createReference(VM5_ItemHandle item, uint16_t number, uint16_t keyVid,
                                           VM5_ItemHandle target);
/* Undoable, records. */
VM5_API uint32_t VM5_removeReference(VM5_ItemHandle item, uint16_t number);
/* These return the item to which a reference leads: the nearest one that fits, or null. The second function
   finds only items in the subtree. Both record. */
VM5_API VM5_ItemHandle VM5_getReference(VM5_ItemHandle item, uint16_t number);
VM5_API VM5_ItemHandle VM5_getReferenceSubtree(VM5_ItemHandle item, uint16_t number,
                                               VM5_ItemHandle subtreeRoot);
/* Returns the VID of the value by which a reference names its target; 0 if there is none. Records. */
VM5_API uint16_t VM5_getReferenceVid(VM5_ItemHandle item, uint16_t number);
/* Finds the items of all references to a target; if `subtreeRoot` isn't null, only those in its subtree. The
   list is valid until this function is called again for the session. `references` and `count` may be null.
   Records. */
VM5_API uint32_t VM5_findAllReferences(VM5_ItemHandle target, const VM5_ItemHandle** references,
                                       int32_t* count, VM5_ItemHandle subtreeRoot);

/* A bookmark is a number, from 1 on, that leads to an item as long as the item exists. */
VM5_API int32_t VM5_createBookmark(VM5_ItemHandle item);
VM5_API VM5_ItemHandle VM5_getBookmark(VM5_SessionHandle session, int32_t number);
/* Records. */
VM5_API uint32_t VM5_removeBookmark(VM5_SessionHandle session, int32_t number);

/* ---- Hashes: equal for equal contents, 0 for what doesn't exist ---- */

VM5_API uint64_t VM5_getValueHash(VM5_ItemHandle item, uint16_t vid);
VM5_API uint64_t VM5_getValuesHash(VM5_ItemHandle item);
VM5_API uint64_t VM5_getTreeHash(VM5_ItemHandle item);
VM5_API uint64_t VM5_getTreeHashForTid(VM5_ItemHandle item, uint16_t tid);
VM5_API uint64_t VM5_getRootHash(VM5_SessionHandle session);
VM5_API void VM5_invalidateValueHash(VM5_ItemHandle item, uint16_t vid);
/* These return the hash that a value with this content would have. The bytes of a text include its NUL. */
VM5_API uint64_t VM5_makeValueHash(uint16_t vid, const void* bytes, uint32_t length);
VM5_API uint64_t VM5_makeValueHashUtf8(uint16_t vid, const char* text);
VM5_API uint64_t VM5_makeValueHashUtf16(VM5_SessionHandle session, uint16_t vid, const char16_t* text);

/* Describes an item. Returns 1 if a value can't be read. */
VM5_API uint32_t VM5_getBlockInfo(VM5_ItemHandle item, VM5_BlockInfo* info);
/* Checks and counts the references of all items. Stops with 11 at the first reference that leads to no item.
   `count` may be null. Records. */
VM5_API uint32_t VM5_checkIntegrity(VM5_SessionHandle session, uint32_t* count);

/* ---- Blocks of bytes ---- */

/* Returns the compressed length. The destination needs room for length + 6 bytes. */
VM5_API uint32_t VM5_compress(const void* source, void* destination, uint32_t length);
/* Returns the restored length. The destination needs room for all restored bytes. Throws quor::LZRW1Exception
   for a damaged block. */
VM5_API uint32_t VM5_decompress(const void* compressed, void* destination, uint32_t length);

/* Returns the library's version, such as "1.2.0". */
VM5_API const char* VM5_version(void);

#ifdef __cplusplus
}
#endif

#endif
