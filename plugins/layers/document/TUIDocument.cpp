#include "plugins/layers/document/TUIDocument.h"

#include "platform/system/Paths.h"
#include "platform/windows/MessageBox.h"
#include "plugins/layers/document/CityNames.h"
#include "plugins/layers/document/LayerFile.h"
#include "plugins/layers/document/Moments.h"
#include "plugins/layers/forms/LongWork.h"
#include "plugins/layers/http/Hosts.h"
#include "plugins/layers/kml/TextValues.h"
#include "plugins/layers/kml/Uids.h"

#include <cwchar>
#include <filesystem>

using namespace VeskCore;

namespace LumoLayer {
namespace {

class Counted {
public:
    explicit Counted(int& count) : m_count(++count) {}
    ~Counted() { --m_count; }
    Counted(const Counted&) = delete;
    Counted& operator=(const Counted&) = delete;

private:
    int& m_count;
};

} // namespace

TUIDocument::TUIDocument(TDocumentSurroundings around)
    : TUIFolder(*this), surroundings(std::move(around)), FParsers{surroundings.parser} {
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
    for (const auto& parser : FParsers)
        parser->FileManager().Abort();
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

void TUIDocument::Configure(TKMLParser& parser) const {
    const TKMLFileManager& main = surroundings.parser->FileManager();
    TKMLFileManager& manager = parser.FileManager();
    manager.baseFolder = main.baseFolder;
    manager.resourceFolder = main.resourceFolder;
    manager.proxySettings = main.proxySettings;
}

/// While a parser reads or waits for the web, others have to do its work.
std::shared_ptr<TKMLParser> TUIDocument::FreeParser() {
    auto free = std::ranges::find_if(FParsers, [](const auto& parser) { return !parser->IsBusy(); });
    if (free == FParsers.end())
        free = FParsers.insert(free, std::make_shared<TKMLParser>());
    if (*free != surroundings.parser)
        Configure(**free);
    (*free)->isReload = (*free)->isOwn = false;
    return *free;
}

std::shared_ptr<TKMLParser> TUIDocument::ParserFor(const std::wstring& location) {
    constexpr std::uintmax_t kLarge = 1 << 20;
    const auto kind = TKMLFileManager::GetLocationKind(location);
    const bool isRelative = kind == TKMLFileManager::LocationKind::Relative;
    const std::wstring path = isRelative ? surroundings.parser->FileManager().baseFolder + location : location;
    std::error_code failure;
    const std::uintmax_t size = std::filesystem::file_size(Platform::NativePath(path), failure);
    if (failure || size < kLarge)
        return FreeParser();
    const auto parser = std::make_shared<TKMLParser>();
    Configure(*parser);
    return parser;
}

TUIDocument::OpenResult TUIDocument::Read(const std::shared_ptr<TKMLParser>& parser, const std::wstring& location,
                                          LongWork& work, const std::function<bool()>& isWanted,
                                          std::optional<TLayerFile>& file) {
    if (std::ranges::count(FParsers, parser))
        file = TLayerFile::Read(parser, location, isWanted);
    else
        work.Run([&](const OnProgress& onProgress) {
            file = TLayerFile::Read(
                parser, location, [] { return true; }, onProgress);
        });
    if (work.HasEnded() || !isWanted())
        return file.reset(), OpenResult::Stopped;
    if (file)
        return OpenResult::Done;
    return parser->FileManager().HasLostConnection() ? OpenResult::NoConnection : OpenResult::Unreadable;
}

void TUIDocument::PauseLoading(const TKMLParser& parser) {
    if (FOpening && FOpening->parser == &parser && !FOpening->work->GoOn(++FOpening->done, FOpening->all))
        throw std::runtime_error("the layers are no longer wanted");
}

// The two parts

std::wstring TUIDocument::IssueDateText() const {
    SYSTEMTIME issued{};
    VariantTimeToSystemTime(surroundings.view.GetIssueDate(), &issued);
    wchar_t text[std::size(L"YYYYMMDD")];
    std::swprintf(text, std::size(text), L"%04u%02u%02u", issued.wYear, issued.wMonth, issued.wDay);
    return text;
}

TUIDocument::OpenResult TUIDocument::AppendPart(const std::wstring& fileName, const std::wstring& text,
                                                const std::function<bool(const TKMLDocument&)>& onRead) {
    OpenResult result = OpenResult::Unreadable;
    const Counted inWork(FFilesInWork);
    ApiCall([&] {
        // At the start nobody can do anything meanwhile.
        const auto parser = text.empty() ? FreeParser() : ParserFor(fileName);
        parser->isOwn = true;
        const auto isWanted = [&] { return !FClosed; };
        LongWork work(text.empty() ? nullptr : surroundings.view.GetHandle(), text, isWanted);
        std::optional<TLayerFile> file;
        if (Read(parser, fileName, work, isWanted, file) == OpenResult::Stopped)
            result = OpenResult::Stopped;
        if (!file || !file->document || !onRead(*file->document))
            return;
        // The file is named after the city, and the layer in the legend keeps its name.
        const TCommonValues own = *this;
        GiveUids(*file->document);
        FLoading = true;
        LoadFromKML(file->document, *file->parser, false, nullptr, *file->document);
        static_cast<TCommonValues&>(*this) = own;
        result = OpenResult::Done;
    });
    FLoading = false;
    return result;
}

bool TUIDocument::LoadReleasePart(const std::wstring& fileName, bool distrustIndices) {
    const OpenResult result = AppendPart(fileName, L"", [&](const TKMLDocument& element) {
        if (distrustIndices)
            FDistrustIndices = true;
        else if (element.issueDate == IssueDateText())
            FDistrustIndices = false;
        return true;
    });
    FUserPartStart = ChildCount();
    return result == OpenResult::Done;
}

bool TUIDocument::AppendUserPart(const std::wstring& fileName) {
    const auto onRead = [&](const TKMLDocument&) {
        if (FUserPartStart < 0)
            FUserPartStart = ChildCount();
        return true;
    };
    return AppendPart(fileName, L"", onRead) == OpenResult::Done;
}

void TUIDocument::RemoveUserPart() {
    DestroyChildren(std::max(FUserPartStart, 0), ChildCount());
}

TUIDocument::Opened TUIDocument::RestoreUserPart(const std::wstring& fileName,
                                                 const std::function<void(TUIObject&)>& onRemove) {
    Opened opened{OpenResult::Unreadable};
    int oldEnd = ChildCount();
    const OpenResult result = AppendPart(fileName, L"Слои восстанавливаются…", [&](const TKMLDocument& element) {
        oldEnd = ChildCount();
        if (!IsNameOfCity(element.mapName, surroundings.cityName)) {
            opened = {OpenResult::OtherCity, element.mapName};
            return false;
        }
        FDistrustIndices = true; // the backup doesn't say of which issue it is
        return true;
    });
    if (result != OpenResult::Done) {
        DestroyChildren(std::min(oldEnd, ChildCount()), ChildCount());
        if (result == OpenResult::Stopped)
            opened.result = result;
        return opened;
    }
    const int start = std::max(FUserPartStart, 0);
    for (int i = start; i < oldEnd; ++i)
        onRemove(Child(i));
    DestroyChildren(start, oldEnd);
    surroundings.onChanged();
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

static bool Save(const std::wstring& fileName, const std::function<std::shared_ptr<TKMLParser>()>& describe) {
    bool isSaved = false;
    ApiCall([&] { isSaved = describe()->Save(fileName, true); });
    return isSaved;
}

std::shared_ptr<TKMLParser>
TUIDocument::Describe(const std::wstring& fileName, const std::vector<TUIObject*>& objects,
                      const std::function<void(TKMLDocument&, const TKMLParser&)>& complete) {
    // A draft may pause, while others use the parsers. It must not go on after another save, which gives the objects
    // other styles, and so counts as a new object.
    const auto parser = fileName.empty() ? FDraftParser : FreeParser();
    ++FLastHandle;
    FLooks.clear();
    const HRESULT result = ApiCall([&] {
        parser->NewDocument(fileName);
        TKMLDocument& element = parser->Root()->AddDocument();
        element.mapName = surroundings.cityName;
        for (TUIObject* object : objects)
            object->SaveStyle(element, *parser);
        for (TUIObject* object : objects)
            object->SaveToKML(element, *parser);
        complete(element, *parser);
    });
    EndSave();
    FLooks.clear();
    if (FAILED(result))
        RefuseCall(result);
    return parser;
}

std::shared_ptr<TKMLParser> TUIDocument::DescribePart(const std::wstring& fileName, int first, int last,
                                                      const std::wstring& issueDate) {
    std::vector<TUIObject*> objects;
    for (int i = first; i < last; ++i)
        if (!Child(i).FReadOnly)
            objects.push_back(&Child(i));
    return Describe(fileName, objects, [&](TKMLDocument& element, const TKMLParser&) {
        element.name = surroundings.cityName;
        element.issueDate = issueDate;
        if (first < last)
            SaveLayer(element);
    });
}

std::shared_ptr<TKMLParser> TUIDocument::DescribeReleasePart(const std::wstring& fileName) {
    return DescribePart(fileName, 0, std::max(FUserPartStart, 0), IssueDateText());
}

std::shared_ptr<TKMLParser> TUIDocument::DescribeUserPart(const std::wstring& fileName) {
    return DescribePart(fileName, std::max(FUserPartStart, 0), ChildCount(), L"");
}

bool TUIDocument::SaveReleasePart(const std::wstring& fileName) {
    return Save(fileName, [&] { return DescribeReleasePart(fileName); });
}

bool TUIDocument::SaveUserPart(const std::wstring& fileName) {
    return Save(fileName, [&] { return DescribeUserPart(fileName); });
}

TKMLDraft TUIDocument::DraftReleasePart() {
    return DescribeReleasePart(L"")->TakeDraft();
}

TKMLDraft TUIDocument::DraftUserPart() {
    return DescribeUserPart(L"")->TakeDraft();
}

bool TUIDocument::SaveObject(const std::wstring& fileName, TUIObject& object) {
    const auto describe = [](TKMLDocument& element, const TKMLParser& parser) { element.name = parser.SourceName(); };
    if (Save(fileName, [&] { return Describe(fileName, {&object}, describe); }))
        return true;
    MessageBoxW(surroundings.view.GetHandle(), L"Файл недоступен для записи. Запись отменена.", L"Ошибка сохранения",
                MB_OK | MB_ICONERROR);
    return false;
}

// Other files

std::wstring TUIDocument::Opened::Complaint() const {
    switch (result) {
    case OpenResult::OtherCity: return L"Файл был создан для города \"" + mapName + L"\".";
    case OpenResult::Unreadable: return L"Файл недоступен для чтения или испорчен.";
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
        auto parser = readOnly ? FreeParser() : ParserFor(fileName);
        parser->FileManager().trustedHost = HostOf(fileName); // the user has named it
        const auto isWanted = [&] { return !FClosed; };
        const std::wstring text = readOnly ? L"" : L"Открывается «" + ExtractBareFileName(fileName) + L"»…";
        LongWork work(readOnly ? nullptr : surroundings.view.GetHandle(), text, isWanted);
        std::optional<TLayerFile> file;
        opened.result = Read(parser, fileName, work, isWanted, file);
        if (!file)
            return;
        opened.omitted = file->parser->Omitted();
        opened.mapName = file->document ? file->document->mapName : L"";
        const bool isForThisCity = IsNameOfCity(opened.mapName, surroundings.cityName);
        opened.result = isForThisCity ? OpenResult::Done : OpenResult::OtherCity;
        if (opened.result != OpenResult::Done)
            return;
        const std::vector<ULONG> handles = MakeObjects(*file, readOnly, work);
        file.reset(); // with the parser it holds as much as the objects
        parser.reset();
        if (!Show(handles, work)) {
            opened.result = OpenResult::Stopped;
            return;
        }
        for (const ULONG handle : handles)
            if (TUIObject* object = FindObject(handle)) // the handler of another may have handled messages
                Fire(onAdded, *object);
        opened.first = handles.empty() ? nullptr : FindObject(handles.front());
        if (readOnly)
            return;
        FWebPictures.Expect();
        surroundings.onChanged();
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

std::vector<ULONG> TUIDocument::MakeObjects(const TLayerFile& file, bool readOnly, LongWork& work) {
    const auto isOff = [&](int index, const TUIFolder& folder) {
        const TTimeSpan& span = folder.Child(index);
        return span.FHasTimeSpan && (span.FBegin > FNow || span.FEnd < FNow);
    };
    FDistrustIndices = true;
    // What is half made belongs to nobody else, whatever the user does meanwhile.
    TUIFolder made(*this);
    static_cast<TFolderValues&>(made) = *this;
    made.FHideLabel = FHideLabel;
    Opening opening{file.parser.get(), &work, 0, readOnly ? 0 : CountFeatures(file.features)};
    const auto outer = std::exchange(FOpening, readOnly ? nullptr : &opening);
    std::vector<ULONG> handles;
    for (TKMLFeature* feature : file.features) {
        const HRESULT result =
            ApiCall([&] { made.CreateChildFromKML(file.document, *file.parser, readOnly, nullptr, *feature); });
        const int before = static_cast<int>(handles.size());
        bool isWhole = SUCCEEDED(result);
        for (int i = before; i < made.ChildCount(); ++i) {
            handles.push_back(made.Child(i).FHandle);
            isWhole = isWhole && !(readOnly && isOff(i, made));
        }
        if (isWhole)
            continue;
        made.DestroyChildren(before, made.ChildCount());
        handles.resize(before);
        break;
    }
    FOpening = outer;
    if (work.HasEnded())
        return {};
    TakeChildren(made);
    return handles;
}

static void ListObjects(const TUIObject& object, std::vector<ULONG>& handles) {
    handles.push_back(object.FHandle);
    if (const auto* folder = dynamic_cast<const TUIFolder*>(&object))
        for (int i = 0; i < folder->ChildCount(); ++i)
            ListObjects(folder->Child(i), handles);
}

/// False, with none of them left, when the work has ended meanwhile.
bool TUIDocument::Show(const std::vector<ULONG>& handles, LongWork& work) {
    std::vector<ULONG> all;
    for (const ULONG handle : handles)
        ListObjects(*FindObject(handle), all);
    for (std::size_t done = 0; done < all.size() && !work.HasEnded(); ++done) {
        if (TUIObject* object = FindObject(all[done]))
            object->UpdatePresentation();
        work.GoOn(done, all.size());
    }
    if (!work.HasEnded())
        return true;
    for (const ULONG handle : handles)
        if (TUIObject* object = FindObject(handle))
            object->FParent->RemoveChild(*object);
    return false;
}

// Groups

void TUIDocument::ReloadGroup(const std::wstring& source, TUIGroup& group) {
    if (IsReloading())
        return;
    const ULONG handle = FReloading = group.FHandle;
    bool isLoaded = false;
    ApiCall([&] {
        FReloadParser = ParserFor(source);
        FReloadParser->isReload = true;
        FReloadParser->FileManager().trustedHost = group.FForeignSource ? "" : HostOf(source);
        const auto isWanted = [&] { return FindObject(handle) && !FTimersPaused; };
        LongWork work(nullptr, L"", isWanted);
        std::optional<TLayerFile> file;
        Read(FReloadParser, source, work, isWanted, file);
        if (!file || (!file->document && file->features.empty()))
            return;
        const auto old = group.ReloadFrom(file->document, *file->parser, file->features);
        isLoaded = true;
        Fire(surroundings.onGroupReloaded, group);
    });
    FReloading = 0;
    FReloadParser = nullptr;
    if (FindObject(handle) && !FTimersPaused)
        group.ShowResult(isLoaded);
}

void TUIDocument::StopReload(const TUIGroup& group) {
    if (FReloading == group.FHandle)
        FReloadParser->FileManager().Abort();
}

void TUIDocument::StartGroupTimers() {
    FTimersEnabled = true;
    FTimersPaused = false;
    for (TUIGroup* group : FGroups)
        group->StartTimers();
}

void TUIDocument::PauseGroupTimers() {
    FTimersPaused = true;
    for (TUIGroup* group : FGroups)
        group->PauseTimer();
}

} // namespace LumoLayer
