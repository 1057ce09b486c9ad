#include "Wbx/assoc.h"

#include "tests/support/datafolder.h"
#include "tools/formats/archive.h"
#include "Wbx/archive.h"
#include "Wbx/database.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

std::vector<std::string> keysOf(const AssocList& list) {
    std::vector<std::string> keys;
    for (const AssocEntry& entry : list.entries) keys.emplace_back(entry.key());
    return keys;
}

AssocList listOf(std::initializer_list<const char*> keys) {
    AssocList list;
    EXPECT_EQ(assocInit(list, 0, 0), 0);
    for (const char* key : keys) EXPECT_EQ(assocInsert(list, key), 0) << key;
    return list;
}

TEST(Assoc, KeepsKeysInOrderWithoutRegardToCase) {
    AssocList list = listOf({"ab", "Zeta", "a_b", "", "beta"});
    EXPECT_EQ(assocInsert(list, "ZETA"), -1);
    EXPECT_THAT(keysOf(list), ElementsAre("", "a_b", "ab", "beta", "Zeta"));
    EXPECT_EQ(assocFind(list, "BETA"), 3);
    EXPECT_EQ(assocFind(list, "bet"), -1);
    EXPECT_EQ(assocDelete(list, "AB"), 0);
    EXPECT_EQ(assocDelete(list, "AB"), -1);
    EXPECT_THAT(keysOf(list), ElementsAre("", "a_b", "beta", "Zeta"));

    EXPECT_EQ(assocInsert(list, std::string(256, 'x')), -1);
    AssocList never;
    EXPECT_EQ(assocInsert(never, "a"), -1);
    EXPECT_EQ(assocCopy(list, never), -1);
    EXPECT_EQ(list.count(), 4);
}

TEST(Assoc, GrowsAsItFills) {
    AssocList list = listOf({});
    std::vector<int> sizes;
    for (char key = 'a'; key < 'h'; ++key) {
        assocInsert(list, std::string(1, key));
        sizes.push_back(list.capacity);
    }
    EXPECT_THAT(sizes, ElementsAre(2, 2, 6, 6, 6, 6, 14));
    EXPECT_EQ(assocGrow(list, 6), -1);
}

TEST(Assoc, WalksThroughTheVariantsOfAText) {
    const AssocList list =
        listOf({"Comet", "Comet (old)", "Comet [2]", "Comet/TL", "Comets", "Dart"});
    std::vector<int> found;
    for (int index = -1; (index = assocFindVariant(list, "comet", index)) >= 0;)
        found.push_back(index);
    EXPECT_THAT(found, ElementsAre(0, 1, 2, 3));
    EXPECT_EQ(assocFindVariant(list, "dart", 5), -1);
    EXPECT_EQ(assocFindVariant(list, "zebra", -1), -1);
}

class AssocDump : public testing::Test {
protected:
    AssocDump() { EXPECT_TRUE(dbOpen(std::nullopt, "", "")); }

    int read(const Bytes& dump, AssocList& list, const AssocCallbacks& callbacks = {}) {
        folder.put("dump.bin", dump);
        EXPECT_EQ(assocInit(list, 0, 0, callbacks), 0);
        const DbFilePtr file = dbfOpen("dump.bin", "rb");
        return assocReadDb(file, list);
    }

    DataFolder folder;
};

TEST_F(AssocDump, ReadsBackWhatItWrote) {
    AssocList list;
    ASSERT_EQ(assocInit(list, 5, 3), 0);
    ASSERT_EQ(assocInsert(list, "two", "222"), 0);
    ASSERT_EQ(assocInsert(list, "", "000"), 0);
    DbFilePtr file = dbfOpen("list.bin", "wb");
    ASSERT_EQ(assocWriteDb(file, list), 0);
    ASSERT_EQ(dbfClose(file.release()), 0);
    const std::string dump(
        "\0\0\0\2\0\0\0\5\0\0\0\3\0\0\0\0\0"
        "000\3two222",
        27);
    EXPECT_EQ(folder.written("list.bin"), dump);

    AssocList copy;
    ASSERT_EQ(read(Bytes(dump.begin(), dump.end()), copy), 0);
    EXPECT_THAT(keysOf(copy), ElementsAre("", "two"));
    EXPECT_THAT(copy.entries[1].data(), ElementsAre('2', '2', '2'));

    ASSERT_EQ(assocInsert(list, "bare"), 0);  // nothing to write for it
    file = dbfOpen("list.bin", "wb");
    EXPECT_EQ(assocWriteDb(file, list), -1);
}

TEST_F(AssocDump, RefusesDamage) {
    const Bytes good = make::packAssocList({{"A", {1, 2}}, {"B", {3, 4}}}, 2);
    const auto changed = [&good](size_t field, uint32_t value) {
        ByteWriter dump;
        dump.data = good;
        dump.setU32be(field * 4, value);
        return dump.data;
    };
    AssocList list;
    EXPECT_EQ(read(good, list), 0);
    const Bytes cases[] = {
        changed(0, 3),           // more entries than there are
        changed(0, 0x7FFFFFFF),  // and far more
        changed(1, 1),           // no room for them
        changed(1, 0),
        changed(2, 0x7FFFFFFF),
        {good.begin(), good.end() - 1},
        {good.begin(), good.begin() + 15},
    };
    for (const Bytes& dump : cases) EXPECT_EQ(read(dump, list), -1);
    EXPECT_EQ(read(changed(0, 0x80000000), list), 0);
    EXPECT_EQ(list.count(), 0);

    // Room for two thousand million entries, and none of them there.
    EXPECT_EQ(read({0, 0, 0, 0, 0x7F, 0xFF, 0xFF, 0xFF, 0, 0, 0, 0, 0, 0, 0, 0}, list), 0);
    AssocList copy;
    EXPECT_EQ(assocCopy(copy, list), 0);
}

TEST_F(AssocDump, AnArchiveNeedsAnIndexOfRecords) {
    const Bytes folders = make::packAssocList({{"", {}}}, 0);
    for (const size_t recordSize : {size_t(16), size_t(12), size_t(0)}) {
        Bytes archive = folders;
        const Bytes files = make::packAssocList({{"A.TXT", Bytes(recordSize)}}, recordSize);
        archive.insert(archive.end(), files.begin(), files.end());
        folder.put("data.dat", archive);
        EXPECT_EQ(dbOpen("data.dat", "", "") != nullptr, recordSize == 16) << recordSize;
    }
    EXPECT_FALSE(dbOpen("missing.dat", "", ""));
    EXPECT_EQ(dbCount(), 2);
}

}  // namespace
