/*
 * Stores trees of keys and values in files and reads them back, first as whole trees and then
 * through a key object that handles single values by name. Changes are made by a function that
 * gets the current tree and edits it, which keeps writers in several threads and processes from
 * overwriting each other. Settings of the machine come from a system file and a user's file laid
 * over it.
 */
#include "platform/base/files.h"
#include "platform/base/kivregistry.h"

#include <gmock/gmock.h>
#include <sys/wait.h>
#include <thread>

namespace base {
namespace {

using enum RegistryRoot;

class Registry : public testing::Test {
protected:
    // Both places for settings are moved into a temporary folder before a test touches the
    // registry, so real settings stay out of reach and each test starts empty.
    Registry()
    {
        setenv("XDG_CONFIG_HOME", (folder_.Location() / "user").c_str(), 1);
        setenv("XDG_CONFIG_DIRS", (folder_.Location() / "system").c_str(), 1);
    }
    TempFolder folder_;
};

void Count(int times)
{
    for (int i = 0; i < times; i++) {
        // Reading and adding happen inside one change. Reading first and storing in a second call
        // would lose counts from other writers.
        ChangeRegistry(CurrentUser, [](RegistryKey& tree) {
            auto& count = tree.Make("Count").values["n"];
            // A value just made by the lookup holds no integer yet and counts as 0.
            count = std::get<int32_t>(count.index() == 1 ? count : RegistryValue(0)) + 1;
        });
    }
}

}

TEST_F(Registry, KeepsEveryKindOfValue)
{
    // All 256 byte values, with zero, quotes and line breaks among them, have to survive both as a
    // name and as a value.
    std::string every;
    for (int c = 0; c < 256; c++)
        every += static_cast<char>(c);
    RegistryKey expected;
    RegistryKey& key = expected.Make("Software\\A \"b\" [c]=\\ü");
    key.values = {{"", "own"}, {every, every}, {"number", INT32_MIN}, {"bytes", std::vector<uint8_t>{0, 255, 16}},
        {"nothing", std::vector<uint8_t>()}, {"x10", "x10"}};
    expected.Make("Empty");
    expected.values["top"] = 1;

    EXPECT_TRUE(ChangeRegistry(CurrentUser, [&](RegistryKey& tree) { tree = expected; }));
    RegistryKey const read = ReadRegistry(CurrentUser);
    EXPECT_EQ(read, expected);
    EXPECT_EQ(ReadRegistry(ClassesRoot), RegistryKey());

    // Extra backslashes at either end are ignored, and so is the case of letters.
    ASSERT_TRUE(read.Find("\\software\\a \"B\" [C]=\\ü\\"));
    EXPECT_EQ(*read.Find("SOFTWARE\\a \"B\" [C]=\\ü")->Value("NUMBER"), RegistryValue(INT32_MIN));
    EXPECT_FALSE(read.Find("Software\\missing"));
    EXPECT_THROW(std::get<std::string>(*read.Value("top")), std::bad_variant_access);
}

TEST_F(Registry, LosesNothingWhenManyWriteAtOnce)
{
    // The fork comes before the threads start, since a child gets only the thread that called fork
    // and could inherit locks held by others.
    pid_t const child = fork();
    if (child == 0) {
        Count(50);
        // A normal exit could run cleanup that belongs to the parent; _exit skips it.
        _exit(0);
    }
    {
        // Both threads are joined at the end of this block, so all 3 * 50 changes are done once
        // the child has been waited for.
        std::jthread first([] { Count(50); }), second([] { Count(50); });
    }
    waitpid(child, nullptr, 0);
    EXPECT_EQ(*ReadRegistry(CurrentUser).Find("count")->Value("N"), RegistryValue(150));
}

TEST_F(Registry, AUsersSettingsLieOverThoseOfTheMachine)
{
    auto const own = [&](const char* who) { return folder_.Location() / who / "pictoreel/local-machine.registry"; };
    ASSERT_TRUE(CreateFolders(own("system").parent_path()));
    // The last line is no valid entry; it must not spoil the ones before it.
    ASSERT_TRUE(ReplaceFile(own("system"), "[\"Software\"]\n\"HelpType\"=1\n\"HelpPath\"=\"/help\"\ngarbage\n"));

    EXPECT_TRUE(ChangeRegistry(LocalMachine, [](RegistryKey& tree) { tree.Make("software").values["helptype"] = 2; }));
    // The user's file holds only what differs from the machine's.
    EXPECT_THAT(*ReadFile(own("user")), testing::Not(testing::HasSubstr("HelpPath")));
    // A key that comes from the system file cannot be taken away by a user, and the call says so.
    EXPECT_FALSE(ChangeRegistry(LocalMachine, [](RegistryKey& tree) { tree.subkeys.erase("Software"); }));

    auto const tree = ReadRegistry(LocalMachine);
    EXPECT_EQ(*tree.Find("Software")->Value("HelpType"), RegistryValue(2));
    EXPECT_EQ(*tree.Find("Software")->Value("HelpPath"), RegistryValue("/help"));
}

TEST_F(Registry, SaysWhenItCannotStore)
{
    ASSERT_TRUE(ReplaceFile(folder_.Location() / "user", "a file where the folder should be"));
    EXPECT_FALSE(ChangeRegistry(CurrentUser, [](RegistryKey& tree) { tree.values["a"] = 1; }));
}

TEST_F(Registry, AKeyReadsAndWritesItsValuesByName)
{
    KIVRegistry key(CurrentUser, "Software\\Test\\");
    std::vector<std::string> names = {"old"};

    EXPECT_EQ(key.ReadInteger("n", 7), 7);
    // Reading a value did not create the key, but listing its subkeys below does. An empty name
    // stands for the key itself.
    EXPECT_FALSE(key.KeyExists(""));
    key.ReadSubKeys(names);
    EXPECT_THAT(names, testing::IsEmpty());
    EXPECT_TRUE(key.KeyExists(""));

    key.WriteBool("flag", true);
    key.WriteFloat("width", 2.5);
    key.WriteString("folder", "/Фото");
    EXPECT_EQ(key.ReadInteger("FLAG", 0), 1);
    EXPECT_EQ(key.ReadFloat("width", 0), 2.5);
    EXPECT_EQ(key.ReadFloat("height", 1.5), 1.5);
    EXPECT_EQ(key.ReadString("folder", ""), "/Фото");
    // The default is for missing values only. A value of another type throws, and ReadOr turns
    // that into its fallback.
    EXPECT_THROW(key.ReadString("flag", ""), RegistryError);
    EXPECT_THROW(key.ReadInteger("folder", 0), RegistryError);
    EXPECT_THROW(key.ReadFloat("flag", 0), RegistryError);
    EXPECT_TRUE(ReadOr(true, [&] { return key.ReadBool("folder", false); }));
    key.ReadNames(names);
    EXPECT_THAT(names, testing::UnorderedElementsAre("flag", "width", "folder"));

    KIVRegistry(CurrentUser, "Software\\Test\\Recent").WriteInteger("n", 1);
    EXPECT_TRUE(key.DeleteKey("recent"));
    EXPECT_FALSE(key.DeleteKey("recent"));
    EXPECT_TRUE(key.DeleteValue("flag"));
    EXPECT_FALSE(key.ValueExists("flag"));
}

}
