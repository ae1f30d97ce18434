// A disk that fails on demand, for all files that SQLite opens while it exists.
#pragma once

#include <atomic>
#include <map>
#include <sqlite3.h>

class BadDisk {
public:
    enum class Call { Read, Write, Sync };

    BadDisk() {
        disk = sqlite3_vfs_find(nullptr);
        self = *disk;
        self.zName = "bad disk";
        self.xOpen = &Open;
        sqlite3_vfs_register(&self, true);
    }
    ~BadDisk() {
        Mend();
        sqlite3_vfs_unregister(&self);
        sqlite3_vfs_register(disk, true);
    }
    BadDisk(const BadDisk&) = delete;

    /// So many calls of that kind still succeed, then `count` of them fail.
    void Fail(Call kind, int after, int count = 1) {
        Mend();
        call = kind;
        from = after;
        end = after + count;
    }
    /// Returns whether anything has failed.
    bool Mend() {
        const bool hasFailed = end > 0 && calls > from;
        from = end = calls = 0;
        return hasFailed;
    }

private:
    static bool Fails(Call kind) {
        if (end == 0 || call != kind) return false;
        const int number = calls++;
        return number >= from && number < end;
    }
    static int Open(sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* givenFlags) {
        const int result = disk->xOpen(disk, name, file, flags, givenFlags);
        if (result != SQLITE_OK) return result;
        methods = *file->pMethods;
        sqlite3_io_methods& failing = tables.try_emplace(file->pMethods, methods).first->second;
        failing.xRead = [](sqlite3_file* file, void* bytes, int size, sqlite3_int64 at) {
            // What SQLite makes of EIO, and later takes for damage
            return Fails(Call::Read) ? SQLITE_IOERR_CORRUPTFS : methods.xRead(file, bytes, size, at);
        };
        failing.xWrite = [](sqlite3_file* file, const void* bytes, int size, sqlite3_int64 at) {
            return Fails(Call::Write) ? SQLITE_FULL : methods.xWrite(file, bytes, size, at);
        };
        failing.xSync = [](sqlite3_file* file, int flags) {
            return Fails(Call::Sync) ? SQLITE_IOERR_FSYNC : methods.xSync(file, flags);
        };
        file->pMethods = &failing;
        return SQLITE_OK;
    }

    static inline sqlite3_vfs* disk;
    static inline sqlite3_vfs self;
    static inline sqlite3_io_methods methods;  // the disk's own
    static inline std::map<const sqlite3_io_methods*, sqlite3_io_methods> tables;
    static inline std::atomic<Call> call;
    static inline std::atomic<int> from, end, calls;
};
