#include "api/host/BaseCollection.h"

#include "api/host/bases/BaseFileRecord.h"
#include "api/host/testing/TestBases.h"
#include "api/util/ApiCall.h"
#include "core/registry/SettingsKeys.h"
#include "core/system/Module.h"
#include "core/text/Conversion.h"
#include "testing/ErrorOf.h"
#include "testing/TestFiles.h"

#include <gmock/gmock.h>

namespace {

using namespace VeskCore;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::UnorderedElementsAre;
using VeskCommon::RegistryWrite;

constexpr double kJanuary2012 = 40909, kMarch2012 = 40969;

struct BaseCollectionTest : BasesTest {
    static std::vector<std::wstring> FullNames(const ComPtr<IBaseIterator>& iterator) {
        std::vector<std::wstring> names;
        while (const auto base = Ask(iterator, &IBaseIterator::GetNext))
            names.push_back(Ask(base, &IBaseReference::get_FullName));
        return names;
    }

    static std::vector<std::wstring> Listed() {
        return FullNames(Ask(GetBaseCollection(), &IBaseCollection::GetBaseIterator));
    }

    static ComPtr<IBaseReference> Find(const std::wstring& key) { return TryFindBase(*GetBaseCollection().Get(), key); }

    std::vector<std::wstring> StoredNames() const {
        std::vector<std::wstring> names;
        userList.FindStringValue(
            [&](const std::wstring& name, const std::wstring&) { return names.push_back(name), false; });
        return names;
    }

    RegistryWrite userList{VeskCommon::OpenSettingsKeyWrite()->Key(), L"KnownBases"};
};

struct ChangeCounter : Object<BaseCollectionEventsSink> {
    void OnCollectionChanged() override { ++count; }
    int count = 0;
};

TEST_F(BaseCollectionTest, FindsByPathOrNameAndKeepsItsOrder) {
    const auto collection = GetBaseCollection();
    const auto changes = MakeObject<ChangeCounter>();
    DWORD cookie = 0;
    ASSERT_EQ(AtlAdvise(collection.As<IUnknown>().Get(), changes.Get(), _IBaseCollectionEvents::kIid, &cookie), S_OK);

    const std::wstring older = WriteCity("old.jqdat", Header(L"Вельск", kJanuary2012));
    const auto first = Find(older);
    const auto before = Ask(collection, &IBaseCollection::GetBaseIterator);
    Find(WriteCity("ancient.jqdat", Header(L"Алдан", VeskData::kMinBaseDate)));
    Find(WriteCity("new.jqdat", Header(L"Вельск", kMarch2012)));
    Find(WriteCity("other.jqdat", Header(L"бийск", kJanuary2012)));

    EXPECT_THAT(FullNames(before), ElementsAre(L"Вельск (январь 2012)"));
    EXPECT_THAT(Listed(), ElementsAre(L"бийск (январь 2012)", L"Вельск (март 2012)", L"Вельск (январь 2012)",
                                      L"Алдан (декабрь 2005)"));

    EXPECT_EQ(Find(L"ВЕЛЬСК (январь 2012)"), first);
    EXPECT_EQ(Find(older + L"/../old.jqdat"), first);
    EXPECT_EQ(Ask(Find(L"вельск"), &IBaseReference::get_IssueDate), kMarch2012);
    EXPECT_EQ(changes->count, 4);

    const std::wstring text = AnsiToWide(Testing::WriteScratchFile(m_folder + "OLD.jqdat", "no city").string());
    ComPtr<IBaseReference> none;
    for (const std::wstring& key : {text, older + L"/..", std::wstring(L"Тверь")})
        EXPECT_EQ(collection->FindBase(Bstr(key).Get(), none.Receive()), S_FALSE);
    EXPECT_EQ(collection->FindBase(Bstr(L"").Get(), none.Receive()), E_INVALIDARG);
}

TEST_F(BaseCollectionTest, OnlyTheUsersUselessEntriesAreDeleted) {
    const std::wstring shared = WriteCity("shared.jqdat", Header(L"Общий"));
    RegistryWrite machineList(HKEY_LOCAL_MACHINE, L"Software\\Kestra\\Vesk\\Common\\KnownBases");
    machineList.SetString(L"shared", shared);
    machineList.SetString(L"gone", L"/no/such.jqdat");
    userList.SetString(L"again", shared);
    userList.SetString(L"gone", L"/no/such.jqdat");
    userList.SetString(L"gone_check_time", L"(1, 2)");
    userList.SetString(L"own", WriteCity("own.jqdat", Header(L"Свой")));
    userList.SetString(L"own_check_time", L"(1, 2)");

    EXPECT_THAT(Listed(), ElementsAre(L"Общий (декабрь 2011)", L"Свой (декабрь 2011)"));
    EXPECT_THAT(StoredNames(), UnorderedElementsAre(L"own", L"own_check_time"));
    EXPECT_EQ(machineList.GetString(L"gone"), L"/no/such.jqdat");
    machineList.DeleteValue(L"shared");
}

TEST_F(BaseCollectionTest, ARefreshFollowsTheFilesAndKeepsTheEntriesOfUnchangedOnes) {
    const auto collection = GetBaseCollection();
    const auto kept = Find(WriteCity("kept.jqdat", Header(L"А")));
    const std::string changed = WideToAnsi(WriteCity("changed.jqdat", Header(L"Б")));
    const std::wstring removed = WriteCity("removed.jqdat", Header(L"В"));
    Find(AnsiToWide(changed));
    Find(removed);

    WriteCity("changed.jqdat", Header(L"Б", kMarch2012));
    std::filesystem::last_write_time(changed, std::filesystem::last_write_time(changed) + std::chrono::seconds(1));
    DeleteFileW(removed.c_str());
    collection->Refresh();

    EXPECT_THAT(Listed(), ElementsAre(L"А (декабрь 2011)", L"Б (март 2012)"));
    EXPECT_EQ(Find(L"А"), kept);
    EXPECT_EQ(StoredNames().size(), 2u);
}

TEST_F(BaseCollectionTest, AFileNeedsVerifyingUntilThatIsRecordedAndAgainWhenItChanges) {
    const std::wstring path = WriteCity("city.jqdat", Header(L"Вельск"));
    const auto needsIt = [&] { return Find(path).As<Private::IBaseReferenceInternal>()->IsChangedSinceCheck(); };
    EXPECT_TRUE(needsIt());
    RegisterCheckedBase(Find(path).Get());
    EXPECT_FALSE(needsIt());
    std::filesystem::last_write_time(WideToAnsi(path),
                                     std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));
    EXPECT_TRUE(needsIt());
}

TEST_F(BaseCollectionTest, DatesDecideWhetherABaseFitsTheProgram) {
    const std::tuple<double, double, double, const char*> cases[] = {
        {VeskData::kMinBaseDate, VeskData::kMinVersionDate, VeskData::kProgramIssueDate, ""},
        {VeskData::kMinBaseDate - 1, VeskData::kMinVersionDate, VeskData::kProgramIssueDate, "свежая версия файла"},
        {VeskData::kMinVersionDate - 1, 0, VeskData::kProgramIssueDate, "свежая версия файла"},
        {VeskData::kMinVersionDate, 0, VeskData::kProgramIssueDate + 1, "Программа устарела"},
    };
    for (const auto& [issued, version, minProgram, reason] : cases) {
        const std::wstring path =
            WriteCity("city.jqdat", {.bd = issued, .bvd = version, .mpd = minProgram, .name = L"А"});
        const auto base = OpenBaseReference(BaseFileRecord(path), {});
        EXPECT_EQ(IsBaseCompatible(base.Get()), *reason == 0);
        EXPECT_THAT(Testing::ErrorOf([&] { VerifyBaseCompatible(base.Get()); }), HasSubstr(reason));

        DeleteFileW(path.c_str());
        EXPECT_EQ(Testing::ErrorOf([&] { VerifyBaseCompatible(base.Get()); }), "Не найден файл данных. ");
    }
}

TEST(BaseFileRecord, ARelativePathCountsFromTheProgramsFolder) {
    EXPECT_EQ(BaseFileRecord(L"absent\\..\\" + ExeFileName()).GetFullPath(), ModuleFilePath());
    EXPECT_FALSE(BaseFileRecord(L".").Exists());
}

} // namespace
