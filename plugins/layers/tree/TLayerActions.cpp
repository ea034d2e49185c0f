#include "plugins/layers/tree/TLayerActions.h"

#include "api/idl/Contexts.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"
#include "plugins/layers/document/LayerReader.h"
#include "plugins/layers/document/LayerWriter.h"
#include "plugins/layers/forms/LayerFileDialogs.h"

using namespace VeskCore;

namespace LumoLayer {
namespace {

/// Around a folder or a new layer on the map.
constexpr double kMargin = 0.2;

/// With what lies in it.
int CountObjects(const TUIObject& object) {
    const auto* const folder = dynamic_cast<const TUIFolder*>(&object);
    int count = 1;
    for (int index = 0; folder && index < folder->ChildCount(); ++index)
        count += CountObjects(folder->Child(index));
    return count;
}

} // namespace

TLayerActions::TLayerActions(TLayerSession& session, TLayerTree& tree, HWND parent)
    : m_session(session), m_tree(tree), m_page(parent), m_bars(parent, tree.Pictures()) {
    UpdateActions();
}

// Commands

void TLayerActions::Run(int command) {
    if (!m_session.Closing && m_bars.IsEnabled(command) && !IsEditing())
        ApiCall([&] { Execute(command); });
}

void TLayerActions::Execute(int command) {
    switch (command) {
    case actAddCatalog:
    case actAddGroup:
    case actToolPoint:
    case actToolLine:
    case actToolPolygon: return AddObject(static_cast<TUIKind>(command - actAddCatalog));
    case actOpenFile: return ChooseFileToOpen();
    case actDeleteItem: return DeleteSelected();
    case actUnselect: return m_tree.Select(nullptr);
    }
    TUIObject* const object = SelectedObject();
    if (!object)
        return;
    switch (command) {
    case actEditItem: return EditObject(*object);
    case actSaveFile: return SaveFile(*object);
    case actShowObject: return ShowObject(*object);
    case actSendEMail:
        m_session.Document->FParsers.UseFolder(m_session.FolderOf(*object));
        return m_mailing.Send(*object, m_session.View.GetHandle());
    }
}

TUIObject* TLayerActions::SelectedObject() const {
    const std::vector<TUIObject*> selected = m_tree.Selected();
    return selected.size() == 1 ? selected.front() : nullptr;
}

void TLayerActions::UpdateActions() {
    const std::vector<TUIObject*> selected = m_tree.Selected();
    const bool isOne = selected.size() == 1;
    const bool canChange = std::ranges::any_of(selected, &TUIObject::CanChange);
    m_bars.Enable(actEditItem, isOne && canChange);
    m_bars.Enable(actDeleteItem, canChange);
    m_bars.Enable(actUnselect, !selected.empty());
    for (const int command : {actShowObject, actSaveFile, actSendEMail})
        m_bars.Enable(command, isOne);
}

void TLayerActions::ShowMenu(POINT screenPoint) {
    if (const int command = m_bars.AskMenu(screenPoint))
        Run(command);
}

void TLayerActions::ShowError(const std::wstring& text, const wchar_t* caption) const {
    MessageBoxW(m_session.View.GetHandle(), text.c_str(), caption, MB_ICONERROR);
}

// Adding and editing

void TLayerActions::AddObject(TUIKind kind, const std::optional<TMapPointRec>& place) {
    const std::vector<TUIObject*> selected = m_tree.Selected();
    TUIFolder& target = FindTarget(*m_session.Document, selected.empty() ? nullptr : selected.back());
    if (target.IsInGroup())
        return ShowError(kNothingIntoGroups.text, kNothingIntoGroups.caption);

    m_session.Document->FReloads.PauseGroupTimers();
    const bool isTopLevel = &target == m_session.Document.get();
    OpenDialog(std::make_unique<TUIProxy>(kind, target, place),
               isTopLevel ? m_session.UserFolder : m_session.FolderOf(target));
    if (IsEditing())
        m_session.PropertyDialog->ShowTreeIcon(kind == TUIKind::Point && target.FSpecial ? kNoteIcon
                                                                                         : static_cast<int>(kind));
}

void TLayerActions::AddNoteAtContextMenu() {
    if (m_session.Closing || IsEditing())
        return;
    ApiCall([&] {
        const auto context = Ask(m_session.View.Frame, &IBaseViewFrame::get_ExecContext).As<IPopupMenuMapViewContext>();
        // The menu key opens the menu nowhere in particular.
        const ComPtr<IMapPoint> opened = Ask(context, &IPopupMenuMapViewContext::get_MapPos);
        const auto place = opened ? std::optional(MapPointFromIntf(opened.Get())) : std::nullopt;
        TUIObject* const notes = m_tree.FindNotesFolder();
        m_tree.Select(notes ? notes : m_tree.First());
        AddObject(TUIKind::Point, place);
    });
}

void TLayerActions::EditObject(TUIObject& object) {
    if (m_session.Closing || IsEditing() || !object.CanChange())
        return;
    m_session.Document->FReloads.PauseGroupTimers();
    m_session.ClearMapHighlights();
    ForceFolderLayer(object);
    if (object.IsFolder() && object.GetVisible())
        m_session.Map.ShowArea(object.GetExtent(), kMargin);
    else if (object.FKind != TUIKind::Point && object.GetVisible())
        static_cast<TUIMapObject&>(object).Locate();

    OpenDialog(std::make_unique<TUIProxy>(object), m_session.FolderOf(object));
    if (IsEditing())
        object.HideOnMap();
}

std::wstring TLayerActions::ResourceFolder(const std::wstring& folder) const {
    return folder + m_session.Parser->FileManager().resourceFolder;
}

void TLayerActions::OpenDialog(std::unique_ptr<TUIProxy> proxy, const std::wstring& folder) {
    EnableWindow(m_page, FALSE);
    m_session.Document->FEditing = !proxy->IsNew();
    m_proxy = std::move(proxy);
    ApiCall([&] { m_session.PropertyDialog->Open(*m_proxy, ResourceFolder(folder)); });
    if (!IsEditing())
        PropertyDialogClosed();
}

void TLayerActions::PropertyDialogClosed() {
    const auto proxy = std::exchange(m_proxy, nullptr);
    if (!proxy)
        return;
    m_session.Document->FEditing = false;
    // Whatever fails, the page must come back to life.
    ApiCall([&] {
        if (m_session.PropertyDialog->Saved)
            TakeOver(*proxy);
        else if (proxy->FObject)
            TakeBack(*proxy->FObject);
        RestoreFolderLayer();
    });

    m_session.TimeSpanCount = m_tree.CountTimeSpans();
    m_session.UpdateTimePanel();
    EnableWindow(m_page, TRUE);
    InvalidateRect(m_tree.Handle(), nullptr, TRUE);
    m_session.Document->FReloads.StartGroupTimers();
}

void TLayerActions::TakeOver(TUIProxy& proxy) {
    const bool isNew = proxy.IsNew();
    proxy.Commit();
    TUIObject& object = *proxy.FObject;
    if (isNew) {
        m_tree.AddObjectNode(object, proxy.FParent);
        m_tree.Expand(*proxy.FParent);
    } else {
        object.ShowOnMap();
        m_tree.RefreshNode(object);
    }
    if (auto* point = dynamic_cast<TUIPoint*>(&object); point && point->FByAddress)
        point->Locate();
    else
        m_session.Map.Invalidate(true);
}

void TLayerActions::TakeBack(TUIObject& object) {
    if (object.IsFolder())
        return;
    object.ShowOnMap();
    m_session.Map.Invalidate(true);
}

// Deleting

void TLayerActions::DeleteSelected() {
    const auto document = m_session.Document;
    document->FReloads.PauseGroupTimers();
    // Another program may open a file meanwhile, whose layers are selected then.
    std::vector<ULONG> asked;
    std::ranges::transform(m_tree.Selected(), std::back_inserter(asked), &TUIObject::FHandle);
    const bool isOne = asked.size() == 1;
    const int answer = MessageBoxW(m_page, isOne ? L"Удалить объект?" : L"Удалить объекты?",
                                   isOne ? L"Удаление объекта" : L"Удаление объектов", MB_YESNO | MB_ICONQUESTION);
    if (m_session.Closing)
        return;
    std::vector<TUIObject*> selected;
    for (const ULONG handle : asked)
        if (TUIObject* object = document->FindObject(handle))
            selected.push_back(object);
    if (answer == IDYES && !selected.empty()) {
        m_session.ClearMapHighlights();
        TUIObject* next = m_tree.Before(*selected.front());
        while (std::ranges::count(selected, next))
            next = m_tree.Before(*next);
        std::erase_if(selected, [](const TUIObject* object) { return !object->CanChange(); });
        for (TUIObject* object : selected)
            m_tree.DeleteNode(*object);
        TakeObjects(selected);
        m_tree.Select(next);
        m_session.Map.Invalidate(true);
    }
    m_session.TimeSpanCount = m_tree.CountTimeSpans();
    m_session.UpdateTimePanel();
    SetFocus(m_tree.Handle());
    UpdateActions();
    document->FReloads.StartGroupTimers();
}

// The map

void TLayerActions::ShowObject(TUIObject& object) {
    auto* const mapObject = dynamic_cast<TUIMapObject*>(&object);
    if (mapObject && !object.GetVisible()) {
        if (std::exchange(object.FHidden, false))
            m_session.Document->Changed();
        mapObject->CheckInsideMap();
        InvalidateRect(m_tree.Handle(), nullptr, TRUE);
    }
    if (!object.GetVisible())
        return;

    ForceFolderLayer(object);
    if (mapObject) {
        mapObject->Locate();
        m_session.ShownObject = mapObject;
        mapObject->ShowInfoCard();
        m_session.Map.Invalidate(true);
        m_session.ShownObject = nullptr;
    } else {
        m_session.Map.ShowArea(object.GetExtent(), kMargin);
    }
    RestoreFolderLayer();
}

void TLayerActions::ForceFolderLayer(TUIObject& object) {
    const auto* shape = dynamic_cast<const TUILayerObject*>(&object);
    auto* const folder = shape && shape->IsDrawnAsShape() ? object.FParent : dynamic_cast<TUIFolder*>(&object);
    if (!folder)
        return;
    m_refreshedFolder = folder->FAllScales ? nullptr : folder;
    if (!m_refreshedFolder)
        return;
    folder->FAllScales = true;
    folder->UpdatePresentation();
    folder->FAllScales = false;
}

void TLayerActions::RestoreFolderLayer() {
    if (TUIFolder* folder = std::exchange(m_refreshedFolder, nullptr))
        folder->UpdatePresentation();
}

// Files

void TLayerActions::ChooseFileToOpen() {
    const std::wstring path = AskFileToOpen(m_page, kLayerFiles);
    if (!path.empty() && !m_session.Closing)
        OpenLayerFile(path);
}

void TLayerActions::OpenLayerFile(const std::wstring& path) {
    constexpr int kMany = 10'000; // for which the user has waited long enough without a flight
    const auto document = m_session.Document;
    m_session.Document->FParsers.UseFolder(m_session.UserFolder);
    ULONG first = 0;
    int count = 0;
    std::vector<TMapPointRec> corners;
    const auto opened = LayerReader(*document).OpenFile(path, false, [&](TUIObject& object) {
        first = first ? first : object.FHandle;
        count += CountObjects(object);
        m_tree.AddObjectNode(object, nullptr);
        const TMapRectRec extent = object.FVisible ? object.GetExtent() : TMapRectRec();
        if (extent != TMapRectRec())
            corners.insert(corners.end(), {{extent.MinX, extent.MinY}, {extent.MaxX, extent.MaxY}});
    });
    if (m_session.Closing)
        return;

    if (TUIObject* object = document->FindObject(first)) {
        m_tree.Select(object);
        if (const TMapRectRec area = MapRectOfPoints(corners); MapRectIntersects(area, m_session.Map.GetVisibleRect()))
            m_session.Map.ShowArea(area, kMargin, count < kMany);
        else
            m_session.Map.Invalidate(true);
    } else if (!first && opened.HasFailed()) {
        ShowError(opened.Complaint(), L"Ошибка загрузки");
    }
    document->FWebPictures.TellIfKnown();
}

void TLayerActions::SaveFile(TUIObject& object) {
    const ULONG handle = object.FHandle;
    const std::wstring path = AskArchiveToSave(m_page);
    TUIObject* const saved = path.empty() || m_session.Closing ? nullptr : m_session.Document->FindObject(handle);
    if (!saved)
        return;
    m_session.Document->FParsers.UseFolder(m_session.FolderOf(*saved));
    LayerWriter(*m_session.Document).SaveObject(path, *saved);
}

} // namespace LumoLayer
