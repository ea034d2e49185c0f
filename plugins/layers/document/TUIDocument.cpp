#include "plugins/layers/document/TUIDocument.h"

#include "platform/files/Paths.h"
#include "platform/windows/MessageBox.h"
#include "plugins/layers/document/CityNames.h"
#include "plugins/layers/document/Counted.h"
#include "plugins/layers/document/LayerFile.h"
#include "plugins/layers/document/Moments.h"
#include "plugins/layers/forms/LongWork.h"
#include "plugins/layers/http/Hosts.h"
#include "plugins/layers/kml/TextValues.h"
#include "plugins/layers/kml/Uids.h"
#include "plugins/shared/saving/AutoSaver.h"

#include <cwchar>
#include <filesystem>

using namespace VeskCore;

namespace LumoLayer {
namespace {

constexpr const wchar_t* kLoading = L"Слои загружаются…";

} // namespace

TUIDocument::TUIDocument(TDocumentSurroundings around)
    : TUIFolder(*this), surroundings(std::move(around)), FParsers{{surroundings.parser, {}}},
      FFolder(surroundings.parser->FileManager().baseFolder) {
    FName = L"Дополнительные слои";
    FDescription = L"Отображение дополнительных пользовательских слоев, включая слой «Заметки на карте».\r\n\r\n"
                   L"В выпадающем списке можно включить или отключить отображение каждого отдельного "
                   L"пользовательского слоя.";
    FTreeIcon = surroundings.documentIcon;
    FAllScales = true;
    FHideLabel = true; // as for all that comes without a look
    static_cast<TIconLook&>(*this) = {surroundings.defaultIcon, L"defpin.png", 0.5, 1};

    ApiCall([&] {
        FSelection = Ask(surroundings.map.Map, &IMap::GetSelection, L"LumoLayerSelector", VARIANT_TRUE);
        Tell(FSelection, &ISelection::put_Color, 0x0066FF);
    });
    TUIFolder::UpdatePresentation();
}

TUIDocument::~TUIDocument() {
    Close();
}

void TUIDocument::Close() {
    FClosed = true;
    FWebPictures.Stop();
    for (const Lendable& lendable : FParsers)
        lendable.parser->FileManager().Abort();
    Clear();
    ReleaseImplementor(FLayer);
    if (const auto selection = std::exchange(FSelection, nullptr))
        selection->RemoveAllFeatures();
}

void TUIDocument::ApplyTimeFilter() {
    FNow = Now(); // so that what is on now follows the clock
}

TUIObject* TUIDocument::FindObject(ULONG handle) {
    const auto found = FObjects.find(handle);
    return found != FObjects.end() ? found->second : nullptr;
}

TUILayerObject* TUIDocument::TakeIdentifiedObject() {
    return dynamic_cast<TUILayerObject*>(FindObject(std::exchange(FIdentifiedObject, 0)));
}

std::unique_ptr<TUIObject> TUIDocument::InsertChild(std::unique_ptr<TUIObject> object, TUIObject& before) {
    if (Find(before) - FChildren.begin() < FUserPartStart)
        ++FUserPartStart;
    return TUIFolder::InsertChild(std::move(object), before);
}

std::unique_ptr<TUIObject> TUIDocument::RemoveChild(TUIObject& child) {
    if (Find(child) - FChildren.begin() < FUserPartStart)
        --FUserPartStart;
    return TUIFolder::RemoveChild(child);
}

// Parsers

std::shared_ptr<TKMLParser> TUIDocument::LendParser() {
    auto free = std::ranges::find_if(FParsers, [](const Lendable& lendable) { return lendable.lent.expired(); });
    if (free == FParsers.end())
        free = FParsers.insert(free, {std::make_shared<TKMLParser>(), {}});
    const std::shared_ptr<TKMLParser> parser = free->parser;
    const TKMLFileManager& main = surroundings.parser->FileManager();
    TKMLFileManager& manager = parser->FileManager();
    manager.baseFolder = FFolder;
    manager.resourceFolder = main.resourceFolder;
    if (&manager != &main)
        manager.proxySettings = main.proxySettings;
    parser->isReload = parser->isOwn = false;
    parser->groupFolder.clear();
    parser->onObject = nullptr;
    parser->doAside = nullptr;
    const std::shared_ptr<TKMLParser> lent(parser.get(), [parser](TKMLParser*) { parser->Clear(); });
    free->lent = lent;
    return lent;
}

bool TUIDocument::IsLarge(const std::wstring& location) const {
    constexpr std::uintmax_t kLarge = 1 << 20;
    const auto kind = TKMLFileManager::GetLocationKind(location);
    const std::wstring path = (kind == TKMLFileManager::LocationKind::Relative ? FFolder : L"") + location;
    std::error_code failure;
    const std::uintmax_t size = std::filesystem::file_size(Platform::NativePath(path), failure);
    constexpr std::uintmax_t kPacked = 10; // so many bytes of KML become one in an archive
    return !failure && (size >= kLarge || (size >= kLarge / kPacked && TKMZHelper::IsArchive(path)));
}

TUIDocument::OpenResult TUIDocument::Read(const std::shared_ptr<TKMLParser>& parser, const std::wstring& location,
                                          LongWork& work, const std::function<bool()>& isWanted,
                                          std::optional<TLayerFile>& file) {
    const std::wstring path = parser->Fetch(location); // which waits for the web on this thread
    const bool isThere = !path.empty() && isWanted();
    if (isThere && !IsLarge(path))
        file = TLayerFile::Read(parser, location, isWanted);
    else if (isThere)
        work.Run([&](const OnProgress& onProgress) {
            file = TLayerFile::Read(
                parser, location, [] { return true; }, onProgress);
        });
    if (work.HasEnded() || !isWanted())
        return file.reset(), OpenResult::Stopped;
    if (file)
        return OpenResult::Done;
    if (parser->KMZHelper().HasLackedRoom())
        return OpenResult::NoRoom;
    const bool hasLostConnection = IsWebAddress(location) && parser->FileManager().HasLostConnection();
    return hasLostConnection ? OpenResult::NoConnection : OpenResult::Unreadable;
}

void TUIDocument::Changed() {
    ++FVersion;
    surroundings.onChanged();
}

// The two parts

std::wstring TUIDocument::IssueDateText() const {
    SYSTEMTIME issued{};
    VariantTimeToSystemTime(surroundings.view.GetIssueDate(), &issued);
    wchar_t text[std::size(L"YYYYMMDD")];
    std::swprintf(text, std::size(text), L"%04u%02u%02u", issued.wYear, issued.wMonth, issued.wDay);
    return text;
}

/// But the file is named after the city, and the layer in the legend keeps its name.
void TUIDocument::TakeOwnValues(const TLayerFile& file) {
    const TCommonValues own = *this;
    auto features = std::exchange(file.document->features, {});
    LoadFromKML(file.document, *file.parser, false, nullptr, *file.document);
    file.document->features = std::move(features);
    static_cast<TCommonValues&>(*this) = own;
}

TUIDocument::Part TUIDocument::AppendPart(const std::wstring& fileName, const std::wstring& text,
                                          const std::function<bool(const TKMLDocument&)>& onRead) {
    Part part;
    const Counted inWork(FFilesInWork);
    ApiCall([&] {
        const auto parser = LendParser();
        parser->isOwn = true;
        const auto isWanted = [&] { return !FClosed; };
        LongWork work(surroundings.view.GetHandle(), text, isWanted);
        std::optional<TLayerFile> file;
        const OpenResult result = Read(parser, fileName, work, isWanted, file);
        if (result == OpenResult::Stopped)
            part.result = result;
        if (!file || !file->document || !onRead(*file->document))
            return;
        GiveUids(*file->document);
        TakeOwnValues(*file);
        const Made made = MakeObjects(*file, false, work);
        FLostPictures.insert(parser->LostPictures().begin(), parser->LostPictures().end());
        part.count = static_cast<int>(made.handles.size());
        if (made.isWhole)
            part.result = OpenResult::Done;
        else if (work.HasEnded())
            part.result = OpenResult::Stopped;
    });
    return part;
}

TUIDocument::OpenResult TUIDocument::LoadReleasePart(const std::wstring& fileName, bool distrustIndices) {
    const Part part = AppendPart(fileName, kLoading, [&](const TKMLDocument& element) {
        if (distrustIndices)
            FDistrustIndices = true;
        else if (element.issueDate == IssueDateText())
            FDistrustIndices = false;
        return true;
    });
    FUserPartStart = ChildCount();
    return part.result;
}

TUIDocument::OpenResult TUIDocument::AppendUserPart(const std::wstring& fileName) {
    const auto onRead = [&](const TKMLDocument&) {
        if (FUserPartStart < 0)
            FUserPartStart = ChildCount();
        return true;
    };
    return AppendPart(fileName, kLoading, onRead).result;
}

void TUIDocument::RemoveUserPart() {
    DestroyChildren(std::max(FUserPartStart, 0), ChildCount());
}

void TUIDocument::RemoveBothParts() {
    FUserPartStart = 0;
    Clear();
}

TUIDocument::Opened TUIDocument::RestoreUserPart(const std::wstring& fileName,
                                                 const std::function<void(TUIObject&)>& onRemove) {
    Opened opened{OpenResult::Unreadable};
    const Part part = AppendPart(fileName, L"Слои восстанавливаются…", [&](const TKMLDocument& element) {
        if (!IsNameOfCity(element.mapName, surroundings.cityName)) {
            opened = {OpenResult::OtherCity, element.mapName};
            return false;
        }
        FDistrustIndices = true; // the backup doesn't say of which issue it is
        return true;
    });
    const int oldEnd = ChildCount() - part.count;
    if (part.result != OpenResult::Done) {
        DestroyChildren(oldEnd, ChildCount());
        if (part.result == OpenResult::Stopped)
            opened.result = part.result;
        return opened;
    }
    const int start = std::max(FUserPartStart, 0);
    for (int i = start; i < oldEnd; ++i)
        onRemove(Child(i));
    DestroyChildren(start, oldEnd);
    Changed();
    return {OpenResult::Done};
}

bool TUIDocument::IsInUserPart(const TUIObject& object) const {
    const TUIObject* top = &object;
    while (top->FParent && top->FParent != this)
        top = top->FParent;
    const auto releaseEnd = FChildren.begin() + std::max(FUserPartStart, 0);
    return std::ranges::find(FChildren.begin(), releaseEnd, top, &std::unique_ptr<TUIObject>::get) == releaseEnd;
}

// Saving

TUIDocument::SaveOutcome TUIDocument::Save(const std::wstring& fileName, const Description& describe) {
    const auto held = shared_from_this();
    LongWork work(surroundings.view.GetHandle(), L"Сохраняется «" + ExtractBareFileName(fileName) + L"»…",
                  [&] { return !FClosed; });
    bool isSaved = false;
    ApiCall([&] {
        const auto parser = LendParser();
        bool isStale = false;
        const auto letOthersWork = [&](const auto& meanwhile) {
            const std::uint64_t before = FVersion;
            meanwhile();
            isStale = FVersion != before;
            if (work.HasEnded() || isStale)
                throw std::runtime_error("not wanted any more, or no longer as it was");
        };
        parser->onObject = [&] { letOthersWork([&] { work.GoOn(0, 0); }); };
        parser->doAside = [&](const auto& part) {
            letOthersWork([&] { work.Run([&](const OnProgress&) { part(); }); });
        };
        parser->NewDocument(fileName);
        const HRESULT result = ApiCall([&] { describe(*parser); });
        parser->onObject = nullptr;
        parser->doAside = nullptr;
        if (FAILED(result)) {
            if (!isStale || work.HasEnded())
                return;
            parser->NewDocument(fileName); // in one go, or whoever changes things all the time would never get his file
            describe(*parser);
        }
        work.Run([&](const OnProgress& onProgress) { isSaved = parser->Save(fileName, true, onProgress); });
    });
    return isSaved ? SaveOutcome::Done : work.HasEnded() ? SaveOutcome::Stopped : SaveOutcome::Failed;
}

TKMLDraft TUIDocument::Draft(const Description& describe) {
    FDraftParser->NewDocument(L"");
    const auto version = [this] { return FVersion; };
    FDraftParser->onObject = [=] { AutoSaver::Pause(version); };
    FDraftParser->doAside = [=](const auto& work) { AutoSaver::DoAside(work, version); };
    describe(*FDraftParser);
    return FDraftParser->TakeDraft();
}

void TUIDocument::Describe(TKMLParser& parser, const std::vector<TUIObject*>& objects,
                           const std::function<void(TKMLDocument&)>& complete) {
    // It may pause, while others save. It must not go on after that, for they give the objects other styles.
    const auto clear = [this] {
        ++FVersion;
        EndSave();
        FLooks.clear();
    };
    clear();
    const HRESULT result = ApiCall([&] {
        TKMLDocument& element = parser.Root()->AddDocument();
        element.mapName = surroundings.cityName;
        for (TUIObject* object : objects)
            object->SaveStyle(element, parser);
        for (TUIObject* object : objects) {
            object->SaveToKML(element, parser);
            parser.TakeText(element);
        }
        complete(element);
    });
    clear();
    if (FAILED(result))
        RefuseCall(result);
}

void TUIDocument::DescribePart(TKMLParser& parser, int first, int last, const std::wstring& issueDate) {
    std::vector<TUIObject*> objects;
    for (int i = first; i < last; ++i)
        if (!Child(i).FReadOnly)
            objects.push_back(&Child(i));
    Describe(parser, objects, [&](TKMLDocument& element) {
        element.name = surroundings.cityName;
        element.issueDate = issueDate;
        if (first < last)
            SaveLayer(element);
    });
}

void TUIDocument::DescribeReleasePart(TKMLParser& parser) {
    DescribePart(parser, 0, std::max(FUserPartStart, 0), IssueDateText());
}

void TUIDocument::DescribeUserPart(TKMLParser& parser) {
    DescribePart(parser, std::max(FUserPartStart, 0), ChildCount(), L"");
}

bool TUIDocument::SaveReleasePart(const std::wstring& fileName) {
    const auto describe = [&](TKMLParser& parser) { DescribeReleasePart(parser); };
    return Save(fileName, describe) == SaveOutcome::Done;
}

bool TUIDocument::SaveUserPart(const std::wstring& fileName) {
    const auto describe = [&](TKMLParser& parser) { DescribeUserPart(parser); };
    return Save(fileName, describe) == SaveOutcome::Done;
}

TKMLDraft TUIDocument::DraftReleasePart() {
    return Draft([&](TKMLParser& parser) { DescribeReleasePart(parser); });
}

TKMLDraft TUIDocument::DraftUserPart() {
    return Draft([&](TKMLParser& parser) { DescribeUserPart(parser); });
}

bool TUIDocument::SaveObject(const std::wstring& fileName, const TUIObject& object) {
    const auto held = shared_from_this();
    const ULONG handle = object.FHandle;
    const SaveOutcome outcome = Save(fileName, [&](TKMLParser& parser) {
        TUIObject* const found = FindObject(handle);
        if (!found)
            throw std::runtime_error("the object has gone");
        parser.form = TKMLForm::Standard;
        Describe(parser, {found}, [&](TKMLDocument& element) {
            element.name = parser.SourceName();
            element.form = L"2";
        });
    });
    if (outcome == SaveOutcome::Failed)
        MessageBoxW(surroundings.view.GetHandle(), L"Файл недоступен для записи. Запись отменена.",
                    L"Ошибка сохранения", MB_OK | MB_ICONERROR);
    return outcome == SaveOutcome::Done;
}

// Other files

bool TUIDocument::Opened::HasFailed() const {
    return !first && result != OpenResult::Stopped && (result != OpenResult::Done || omitted.empty());
}

std::wstring TUIDocument::Opened::Complaint() const {
    switch (result) {
    case OpenResult::OtherCity: return L"Файл был создан для города \"" + mapName + L"\".";
    case OpenResult::Unreadable: return L"Файл недоступен для чтения или испорчен.";
    case OpenResult::NoRoom: return L"На диске не хватает места, чтобы открыть файл.";
    case OpenResult::NoConnection: return L"Не удалось подключиться к интернет";
    default: return L"Неверный формат файла KML";
    }
}

TUIDocument::Opened TUIDocument::OpenFile(const std::wstring& fileName, bool readOnly,
                                          const std::function<void(TUIObject&)>& onAdded) {
    Opened opened{OpenResult::Unreadable};
    const Counted inWork(FFilesInWork);
    ApiCall([&] {
        FNow = Now();
        auto parser = LendParser();
        parser->FileManager().trustedHost = HostOf(fileName); // the user has named it
        const auto isWanted = [&] { return !FClosed; };
        LongWork work(surroundings.view.GetHandle(), L"Открывается «" + ExtractBareFileName(fileName) + L"»…",
                      isWanted);
        std::optional<TLayerFile> file;
        opened.result = Read(parser, fileName, work, isWanted, file);
        if (!file)
            return;
        opened.omitted = file->parser->Omitted().Text();
        opened.mapName = file->document ? file->document->mapName : L"";
        const bool isForThisCity = IsNameOfCity(opened.mapName, surroundings.cityName);
        opened.result = isForThisCity ? OpenResult::Done : OpenResult::OtherCity;
        if (opened.result != OpenResult::Done)
            return;
        FDistrustIndices = true;
        const std::vector<ULONG> handles = MakeObjects(*file, readOnly, work).handles;
        Omissions omitted = file->parser->Omitted();
        file.reset(); // with the parser it holds as much as the objects
        parser.reset();
        if (!Show(handles, work)) {
            opened.result = OpenResult::Stopped;
            return;
        }
        omitted.NoteOutside(CountOutside(handles));
        opened.omitted = omitted.Text();
        for (const ULONG handle : handles)
            if (TUIObject* object = FindObject(handle)) // the handler of another may have handled messages
                Fire(onAdded, *object);
        opened.first = handles.empty() ? nullptr : FindObject(handles.front());
        if (readOnly)
            return;
        FWebPictures.Expect(
            opened.omitted.empty() ? L"" : L"Файл открыт не полностью, не показано: " + opened.omitted + L'.');
        Changed();
    });
    return opened;
}

static std::size_t CountFeatures(const auto& features) {
    std::size_t count = 0;
    for (const auto& feature : features) {
        const auto* container = dynamic_cast<const TKMLContainer*>(&*feature);
        count += 1 + (container ? CountFeatures(container->features) : 0);
    }
    return count;
}

TUIDocument::Made TUIDocument::MakeObjects(const TLayerFile& file, bool readOnly, LongWork& work) {
    const auto isOff = [&](int index, const TUIFolder& folder) {
        const TTimeSpan& span = folder.Child(index);
        return span.FHasTimeSpan && (span.FBegin > FNow || span.FEnd < FNow);
    };
    // What is half made belongs to nobody else, whatever the user does meanwhile.
    TUIFolder made(*this);
    static_cast<TFolderValues&>(made) = *this;
    made.FHideLabel = FHideLabel;
    const std::size_t all = CountFeatures(file.features);
    FObjects.reserve(FObjects.size() + all);
    file.parser->onObject = [&, done = std::size_t(0)]() mutable {
        if (!work.GoOn(++done, all))
            throw std::runtime_error("the layers are no longer wanted");
    };
    Made result;
    for (TKMLFeature* feature : file.features) {
        const HRESULT failure =
            ApiCall([&] { made.CreateChildFromKML(file.document, *file.parser, readOnly, nullptr, *feature); });
        const int before = static_cast<int>(result.handles.size());
        result.isWhole = SUCCEEDED(failure);
        for (int i = before; i < made.ChildCount(); ++i) {
            result.handles.push_back(made.Child(i).FHandle);
            result.isWhole = result.isWhole && !(readOnly && isOff(i, made));
        }
        if (result.isWhole)
            continue;
        made.DestroyChildren(before, made.ChildCount());
        result.handles.resize(before);
        break;
    }
    file.parser->onObject = nullptr;
    if (work.HasEnded())
        return {{}, false};
    TakeChildren(made);
    return result;
}

} // namespace LumoLayer
