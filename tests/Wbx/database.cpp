#include "Wbx/database.h"

#include "base/reader.h"
#include "tests/support/datafolder.h"
#include "tools/formats/archive.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using make::Storage;
using testing::ElementsAre;
using testing::IsEmpty;

// Compressible, but different everywhere.
Bytes sampleBytes(size_t size) {
    Bytes bytes(size);
    for (size_t i = 0; i < size; ++i) bytes[i] = uint8_t(i % 7 == 0 ? i / 256 : i / 64);
    return bytes;
}

std::string readAll(DbFile* file) {
    std::string text;
    for (int byte; (byte = dbfGetc(file)) >= 0;) text += char(byte);
    return text;
}

std::string readFile(std::string_view name) {
    const DbFilePtr file = dbfOpen(name, "rb");
    return file ? readAll(file) : "(none)";
}

class DatabaseTest : public testing::Test {
protected:
    DbDatabase* openArchive(const make::Archive& archive) {
        folder.put("data.dat", archive.pack());
        return dbOpen("data.dat", "", "");
    }
    DbDatabase* openWith(std::string_view name, const Bytes& bytes, Storage storage) {
        make::Archive archive;
        EXPECT_TRUE(archive.add(name, bytes, storage));
        return openArchive(archive);
    }

    DataFolder folder;
};

TEST_F(DatabaseTest, LooseFilesComeBeforeTheArchive) {
    make::Archive archive;
    ASSERT_TRUE(archive.add("ships/hull.txt", Bytes{'o', 'l', 'd'}));
    ASSERT_TRUE(openArchive(archive));
    folder.put("ships/Hull.txt", "loose");
    EXPECT_EQ(readFile("ships\\hull.txt"), "loose");
    DbFileInfo info;
    ASSERT_EQ(dbFileStat("ships\\hull.txt", info), 0);
    EXPECT_EQ(info.kind, uint32_t(dbKindLoose));
    EXPECT_EQ(info.size, 5u);

    folder.remove("ships/Hull.txt");
    EXPECT_EQ(readFile("Ships\\hull.txt"), "old");
    EXPECT_EQ(readFile("ships/hull.txt"), "old");
    ASSERT_EQ(dbFileStat("ships\\hull.txt", info), 0);
    EXPECT_EQ(info.kind, uint32_t(dbKindArchived | dbKindLzss));
    EXPECT_EQ(info.size, 3u);

    for (const char* mode : {"r+", "b", ""}) EXPECT_FALSE(dbfOpen("ships\\hull.txt", mode)) << mode;
    EXPECT_FALSE(dbfOpen("hull.txt", "rb"));
    EXPECT_EQ(dbFileStat("engines\\hull.txt", info), -1);
}

TEST_F(DatabaseTest, NamesGetThePrefixesUnlessTheyStandForThemselves) {
    make::Archive archive;
    ASSERT_TRUE(archive.add("music/theme.txt", Bytes{'m'}));
    ASSERT_TRUE(archive.add("theme.txt", Bytes{'r'}));
    folder.put("data.dat", archive.pack());
    folder.put("loose/song.txt", "song");
    ASSERT_TRUE(dbOpen("data.dat", "\\music", "loose"));
    EXPECT_EQ(readFile("theme.txt"), "m");
    EXPECT_EQ(readFile("@theme.txt"), "r");
    EXPECT_EQ(readFile("song.txt"), "song");
    EXPECT_EQ(readFile("@loose\\song.txt"), "song");
    EXPECT_FALSE(dbfOpen("@song.txt", "rb"));
}

TEST_F(DatabaseTest, EachKindOfStorageReadsLikeTheFileItself) {
    for (const size_t size : {size_t(50000), size_t(3 * 16384), size_t(0)}) {
        const Bytes bytes = sampleBytes(size);
        for (const Storage storage :
             {Storage::unmarked, Storage::lzss, Storage::stored, Storage::blocks}) {
            SCOPED_TRACE(testing::Message() << size << " bytes, storage " << int(storage));
            DbDatabase* database = openWith("a.bin", bytes, storage);
            ASSERT_TRUE(database);
            Bytes whole(size);
            EXPECT_EQ(dbReadFile("a.bin", whole), 0);
            EXPECT_EQ(whole, bytes);

            const DbFilePtr file = dbfOpen("a.bin", "rb");
            ASSERT_TRUE(file);
            EXPECT_EQ(dbfLength(file), int64_t(size));
            for (const size_t place : {size_t(40000), size_t(100), size_t(16384), size}) {
                if (place > size) continue;
                ASSERT_EQ(dbfSeek(file, int64_t(place), dbfFromStart), 0);
                EXPECT_EQ(dbfTell(file), int64_t(place));
                EXPECT_EQ(dbfGetc(file), place < size ? bytes[place] : -1);
            }
            EXPECT_EQ(dbfEof(file), 1);
            EXPECT_EQ(dbfSeek(file, 1, dbfFromEnd), -1);
            EXPECT_EQ(dbfSeek(file, -1, dbfFromStart), -1);
            if (size > 0) {
                // Back over the end of a piece, and all of the last item that fits.
                ASSERT_EQ(dbfSeek(file, 16384, dbfFromStart), 0);
                EXPECT_EQ(dbfUngetc('x', file), 'x');
                EXPECT_EQ(dbfGetc(file), bytes[16383]);
                dbfRewind(file);
                Bytes items(size);
                EXPECT_EQ(dbfRead(items.data(), 1000, 1000, file), size / 1000);
                EXPECT_TRUE(std::equal(items.begin(), items.begin() + ptrdiff_t(size / 1000 * 1000),
                                       bytes.begin()));
            }
            EXPECT_EQ(dbClose(database), 0);
        }
    }
}

TEST_F(DatabaseTest, PushingBackAtTheStartOrTheEndChangesNothing) {
    ASSERT_TRUE(openWith("a.bin", Bytes{'a', 'b'}, Storage::stored));
    const DbFilePtr file = dbfOpen("a.bin", "rb");
    EXPECT_EQ(dbfUngetc('x', file), -1);
    EXPECT_EQ(readAll(file), "ab");
    EXPECT_EQ(dbfUngetc(-1, file), -1);
    EXPECT_EQ(dbfTell(file), 2);
    EXPECT_EQ(dbfUngetc('b', file), 'b');
    EXPECT_EQ(readAll(file), "b");
}

TEST_F(DatabaseTest, TextModeJoinsLineEnds) {
    Bytes bytes = sampleBytes(16383);
    std::ranges::replace(bytes, '\r', 'r');
    for (const char letter : {'\r', '\n', '\r', 'x', '\r'}) bytes.push_back(uint8_t(letter));
    ASSERT_TRUE(openWith("a.txt", bytes, Storage::blocks));
    // The pair lies on both sides of the end of a block.
    const DbFilePtr file = dbfOpen("a.txt", "rt");
    ASSERT_EQ(dbfSeek(file, 16383, dbfFromStart), 0);
    EXPECT_EQ(dbfGetc(file), '\n');
    EXPECT_EQ(dbfTell(file), 16385);
    EXPECT_EQ(readAll(file), "\rx\r");
    const DbFilePtr binary = dbfOpen("a.txt", "rb");
    ASSERT_EQ(dbfSeek(binary, 16383, dbfFromStart), 0);
    EXPECT_EQ(readAll(binary), "\r\n\rx\r");
}

TEST_F(DatabaseTest, LongLinesComeInPieces) {
    ASSERT_TRUE(openWith("archived.txt", Bytes{'a', 'b', 'c', 'd', 'e', 'f', '\n'}, Storage::lzss));
    folder.put("loose.txt", "abcdef\n");
    for (const char* name : {"archived.txt", "loose.txt"}) {
        const DbFilePtr file = dbfOpen(name, "r");
        std::vector<std::string> lines;
        for (std::string line; dbfReadLine(line, 4, file);) lines.push_back(line);
        EXPECT_THAT(lines, ElementsAre("abc", "def", "\n"));
    }
}

TEST_F(DatabaseTest, OpensTenDatabasesWith32FilesEach) {
    folder.put("a.txt", "a");
    std::vector<DbDatabase*> databases;
    for (int i = 0; i < 10; ++i) databases.push_back(dbOpen(std::nullopt, "", ""));
    EXPECT_THAT(databases, testing::Each(testing::NotNull()));
    EXPECT_FALSE(dbOpen(std::nullopt, "", ""));
    EXPECT_EQ(dbGetCurrent(), databases[0]);

    std::vector<DbFilePtr> files;
    for (int i = 0; i < 32; ++i) files.push_back(dbfOpen("a.txt", "r"));
    EXPECT_TRUE(files.back());
    EXPECT_FALSE(dbfOpen("a.txt", "r"));
    files.pop_back();
    EXPECT_TRUE(dbfOpen("a.txt", "r"));

    EXPECT_EQ(dbClose(databases[3]), 0);
    EXPECT_EQ(dbClose(databases[3]), -1);
    EXPECT_EQ(dbSelect(databases[3]), -1);
    EXPECT_EQ(dbGetCurrent(), databases[0]);
    EXPECT_EQ(dbClose(databases[0]), 0);
    EXPECT_EQ(dbGetCurrent(), nullptr);
    EXPECT_EQ(dbCount(), 8);
}

TEST_F(DatabaseTest, FilesOutliveTheirDatabaseButGiveNothing) {
    ASSERT_TRUE(openWith("a.bin", sampleBytes(100), Storage::lzss));
    folder.put("loose.txt", "text");
    const DbFilePtr archived = dbfOpen("a.bin", "rb"), loose = dbfOpen("loose.txt", "rb");
    EXPECT_GE(dbfGetc(archived), 0);
    dbCloseAll();
    EXPECT_EQ(dbCount(), 0);
    for (DbFile* file : {archived.get(), loose.get()}) {
        char byte;
        EXPECT_EQ(dbfGetc(file), -1);
        EXPECT_EQ(dbfRead(&byte, 1, 1, file), 0u);
        EXPECT_EQ(dbfEof(file), 1);
    }
}

TEST_F(DatabaseTest, OnlyLooseFilesAreWritten) {
    ASSERT_TRUE(openWith("a.bin", Bytes(4), Storage::stored));
    const DbFilePtr archived = dbfOpen("a.bin", "rb");
    EXPECT_EQ(dbfWrite("abcd", 1, 4, archived), 0u);
    EXPECT_EQ(dbfPutc('a', archived), -1);
    EXPECT_EQ(dbfPuts("a", archived), -1);
    EXPECT_EQ(dbfPrintf(archived, "a"), -1);
    EXPECT_EQ(dbfWriteBeLong(archived, 1), -1);

    DbFilePtr loose = dbfOpen("new.bin", "wb");
    ASSERT_TRUE(loose);
    const uint16_t shorts[] = {0x0102, 0xFFFE};
    EXPECT_EQ(dbfWriteBeLong(loose, 0x01020304), 0);
    EXPECT_EQ(dbfWriteBeShorts(loose, shorts), 0);
    EXPECT_EQ(dbfWriteByte(loose, 9), 0);
    EXPECT_EQ(dbfPrintf(loose, "%d%%", 50), 3);
    EXPECT_EQ(dbfWrite("abc", 0, 3, loose), 0u);
    EXPECT_EQ(dbfClose(loose.release()), 0);
    EXPECT_EQ(folder.written("new.bin"), std::string("\1\2\3\4\1\2\xFF\xFE\t50%"));

    const DbFilePtr file = dbfOpen("new.bin", "rb");
    uint32_t number = 0;
    uint16_t read[2] = {};
    EXPECT_EQ(dbfRead(read, 0, 2, file), 0u);
    EXPECT_EQ(dbfReadBeLong(file, number), 0);
    EXPECT_EQ(number, 0x01020304u);
    EXPECT_EQ(dbfReadBeShorts(file, read), 0);
    EXPECT_THAT(read, ElementsAre(0x0102, 0xFFFE));
    EXPECT_EQ(dbfSeek(file, -3, dbfFromEnd), 0);
    EXPECT_EQ(dbfReadBeLong(file, number), -1);
}

TEST_F(DatabaseTest, ListsNamesOfBothSourcesOnce) {
    make::Archive archive;
    for (const char* name : {"gfx/b.pcx", "gfx/a.pcx", "gfx/a_long_name.pcx", "gfx/b.txt", "c.pcx",
                             "gfx/icons/d.pcx", "gfx/icons/small/e.pcx"})
        ASSERT_TRUE(archive.add(name, Bytes(1)));
    ASSERT_TRUE(openArchive(archive));
    folder.put("gfx/C.pcx", "");
    folder.put("gfx/a.pcx", "");
    folder.put("gfx/hulls/x.pcx", "");
    EXPECT_THAT(dbListFiles("gfx\\*.PCX"),
                ElementsAre("A.PCX", "A_LONG_NAME.PCX", "B.PCX", "C.pcx"));
    EXPECT_THAT(dbListFiles("gfx/*.txt"), ElementsAre("B.TXT"));
    EXPECT_THAT(dbListFiles("*.pcx"), ElementsAre("C.PCX"));
    for (const char* pattern : {"gfx\\*.jpeg", "gfx\\*", "gfx\\a.pcx", ""})
        EXPECT_THAT(dbListFiles(pattern), IsEmpty()) << pattern;
    EXPECT_THAT(dbListDirs("gfx"), ElementsAre("hulls", "ICONS"));
    for (const char* name : {"\\gfx\\icons", "gfx/icons"})
        EXPECT_THAT(dbListDirs(name), ElementsAre("SMALL")) << name;
    EXPECT_THAT(dbListDirs("."), ElementsAre("GFX", "GFX\\ICONS", "GFX\\ICONS\\SMALL"));
    EXPECT_THAT(dbListDirs(""), IsEmpty());
}

// Whatever is wrong with an entry, it ends in a failure and no reader waits for its end for ever.
TEST_F(DatabaseTest, DamagedEntriesFail) {
    const Bytes bytes = sampleBytes(40000);
    for (const Storage storage : {Storage::lzss, Storage::stored, Storage::blocks}) {
        SCOPED_TRACE(int(storage));
        make::Archive archive;
        ASSERT_TRUE(archive.add("a.bin", bytes, storage));
        const Bytes whole = archive.pack();
        const size_t sizeField = 16 + 1 + 16 + 1 + 5 + 8;

        const auto expectFailure = [&](const Bytes& damaged) {
            folder.put("data.dat", damaged);
            DbDatabase* database = dbOpen("data.dat", "", "");
            ASSERT_TRUE(database);
            Bytes read(100000);
            DbFileInfo info;
            ASSERT_EQ(dbFileStat("a.bin", info), 0);
            EXPECT_EQ(dbReadFile("a.bin", read), -1);
            const DbFilePtr file = dbfOpen("a.bin", "rb");
            while (file && !dbfEof(file)) dbfGetc(file);
            dbClose(database);
        };
        expectFailure({whole.begin(), whole.end() - 100});
        for (const uint32_t size : {39999u, 40001u, 0xFFFFFFFFu}) {
            if (storage == Storage::stored && size < bytes.size()) continue;  // only a shorter file
            ByteWriter damaged;
            damaged.data = whole;
            damaged.setU32be(sizeField, size);
            expectFailure(damaged.data);
        }
    }
}

int progressCalls;

TEST_F(DatabaseTest, TellsOfTheProgressOfReading) {
    ASSERT_TRUE(openWith("a.bin", sampleBytes(2500), Storage::stored));
    progressCalls = 0;
    dbSetProgressCallback([] { ++progressCalls; }, 1000);
    const DbFilePtr file = dbfOpen("a.bin", "rb");
    Bytes bytes(2400);
    EXPECT_EQ(dbfRead(bytes.data(), 1, 2400, file), 2400u);
    EXPECT_EQ(bytes, Bytes(sampleBytes(2400)));
    EXPECT_EQ(progressCalls, 2);
    for (int i = 0; i < 100; ++i) dbfGetc(file);
    EXPECT_EQ(progressCalls, 2);
}

TEST_F(DatabaseTest, WithoutMemoryAnEntryDoesNotOpen) {
    dbSetAllocators({[](size_t) -> void* { return nullptr; }, std::realloc, std::free});
    ASSERT_TRUE(openWith("a.bin", sampleBytes(100), Storage::lzss));
    EXPECT_FALSE(dbfOpen("a.bin", "rb"));
    // From here on it would be too late to change.
    dbSetAllocators({});
    EXPECT_FALSE(dbfOpen("a.bin", "rb"));
}

}  // namespace
