#include "api/idl/Criteria.h"
#include "plugins/notes/CommunicationManager.h"
#include "plugins/notes/controls/Resources.h"
#include "plugins/notes/controls/RibbonGroupButton.h"
#include "plugins/notes/model/NoteTexts.h"
#include "plugins/notes/options/Dialogs.h"
#include "strings/NotesText.h"

using namespace VeskCore;

namespace LumoNotes {
namespace {

constexpr int kPictureNotes = 239;
constexpr int kPictureCollapsed = 240;
constexpr int kPictureGroup = 241;
constexpr int kPictureOptions = 242;

constexpr const wchar_t* kOrganisations = L"Vesk.DirPage.Org";

constexpr const wchar_t* kGroupTooltip =
    L"Поиск организаций в справочнике по пользовательским категориям или тексту заметок.\n\nУкажите категорию (цвет "
    L"метки) или искомый текст заметки и нажмите кнопку \"Найти\" или нажмите \"Enter\" на клавиатуре.";
constexpr const wchar_t* kClearTooltip = L"Удаление всего, что содержится в полях критериев поиска заметок. ";
constexpr const wchar_t* kClearTooltipDisabled = L"Удаление всего, что содержится в полях критериев поиска заметок.";

const Appearance kCategoryField{
    .placementCode = L"<control_pos><size min_width=\"150\" /><position column_id=\"100SearchGroup\" row_id=\"101Row\" "
                     L"order_in_row=\"1\" draw_external_caption=\"true\" /> </control_pos>",
    .tag = L"MY_NOTECOLORTAG",
    .caption = L"Категория",
    .description = L"Поиск организаций по категориям. Выберите категорию (цвет) из выпадающего списка и кликните "
                   L"кнопку \"Найти\" или нажмите \"Enter\" на клавиатуре."};
const SearchTexts kCategoryTexts{.editHint = L"Наименование",
                                 .captionPattern = L"Категория: {name}",
                                 .descriptionPattern = L"<criterion>категория \"{name}\"</criterion>"};

const Appearance kTextField{
    .placementCode = L"<control_pos><size min_width=\"150\" /><position column_id=\"100SearchGroup\" row_id=\"102Row\" "
                     L"order_in_row=\"1\" draw_external_caption=\"true\" /></control_pos>",
    .tag = L"MY_NOTETEXTTAG",
    .caption = L"Заметка",
    .description = L"Поиск организаций по тексту заметок, ранее добавленных пользователем. Введите искомую часть "
                   L"текста заметки и кликните кнопку \"Найти\" или нажмите \"Enter\" на клавиатуре. "};
const SearchTexts kTextTexts{.editHint = L"Текст",
                             .captionPattern = L"Заметка: {name}",
                             .descriptionPattern = L"<criterion>текст заметки \"{name}\"</criterion>"};

ComPtr<IDirectoryCollection> GetDirectories(IBaseViewThread* view) {
    return Ask(Ask(view, &IBaseViewThread::get_Frame), &IBaseViewFrame::get_DirectoryCollection);
}

/// For the open and for the collapsed group.
ComPtr<IRasterBag> LoadGroupIcon(IBaseViewThread* view) {
    const auto bag = Ask(Ask(view, &IBaseViewThread::get_Factory), &IVeskObjectFactory::CreateRasterBag);
    for (const int picture : {kPictureNotes, kPictureCollapsed})
        Tell(bag, &IRasterBag::Add, LoadPngRaster(view, picture));
    return bag;
}

/// A group that takes no such button goes without.
void AddOptionsButton(const ComPtr<IRibbonGroup>& group, IBaseViewThread* view,
                      const std::weak_ptr<CommunicationManager>& core) {
    ApiCall([&] {
        const auto button = CreateRibbonGroupButton(L"LumoNotes.RibbonOptions", LoadResourceString(NotesText::kOptions),
                                                    LoadResourceString(NotesText::kOptionsTip),
                                                    LoadPngRaster(view, kPictureOptions), [core] {
                                                        if (const auto work = core.lock())
                                                            ShowOptionsDialog(*work);
                                                    });
        Tell(group.As<IRibbonGroup2>(), &IRibbonGroup2::putref_OptionsCommand, button.As<IUnknown>());
    });
}

} // namespace

// The matchers of the quick filters

void CommunicationManager::SetCategoryTag(const std::wstring& tag) {
    m_soughtCategory = Categories::IndexOfTag(tag);
}

int CommunicationManager::MatchCategory(int row) const {
    return m_notes.CategorySkipCount(row, m_soughtCategory);
}

void CommunicationManager::SetText(const std::wstring& text) {
    m_soughtText = ToUpperForMatch(text);
}

int CommunicationManager::MatchText(int row) const {
    return m_notes.TextSkipCount(row, m_soughtText);
}

// The search group

void CommunicationManager::CreateNotesSearchGroup() {
    const auto ribbon = Ask(Ask(m_view, &IBaseViewThread::get_Frame), &IBaseViewFrame::get_MainRibbonBar);
    const auto tab = Ask(ribbon, &IRibbonBar::get_Tab, L"Vesk.SearchTab");
    const auto group = Ask(tab, &IRibbonTab::CreateGroup, RibbonGroupTypeSearch, L"LumoNotes.SearchByNode",
                           L"100SearchGroup", L"Заметки");
    Tell(group, &IRibbonGroup::SetIcon, LoadGroupIcon(m_view.Get()));

    const auto search = group.As<ISearchRibbonGroup>();
    Tell(search, &ISearchRibbonGroup::SetGroupImage, LoadPngRaster(m_view.Get(), kPictureGroup));
    Tell(search, &ISearchRibbonGroup::SetGroupImageTooltip, kGroupTooltip);
    Tell(search, &ISearchRibbonGroup::SetClearButtonTooltips, kClearTooltip, kClearTooltipDisabled);
    Tell(search, &ISearchRibbonGroup::SetSearchButtonTooltips, L"Укажите категорию и[или] часть текста заметки. ",
         L"Укажите категорию и[или] часть текста заметки");
    Tell(search, &ISearchRibbonGroup::SetQueryDescription, L"Поиск заметок", L"Вы искали: ");

    AddOptionsButton(group, m_view.Get(), weak_from_this());
    CreateNotesSearchControls(group.As<IControlSet>());
}

void CommunicationManager::CreateNotesSearchControls(const ComPtr<IControlSet>& group) {
    const std::shared_ptr<ISearchAndImageManager> categories(shared_from_this(), &m_categories);
    const auto text = CreateEditBoxSearchByNode(m_view.Get(), kTextField, kTextTexts, categories);
    const auto category = CreateVeskControlCDCombo(m_view.Get(), kCategoryField, kCategoryTexts, categories);
    m_categorySearch = category.As<ICategoriesSupporter>();
    Tell(m_categorySearch, &ICategoriesSupporter::ReloadCategories);

    Tell(group, &IControlSet::AddControl, category);
    Tell(group, &IControlSet::AddControl, text);
}

// Searches that the plug-in starts itself

bool CommunicationManager::SearchByCategory(const std::wstring& tag) {
    if (!Categories::IsCategoryTag(tag))
        return false;

    ApiCall([&] {
        const auto factory = Ask(m_view, &IBaseViewThread::get_Factory);
        const auto criteria = Ask(factory, &IVeskObjectFactory::CreateCriteriaSet, nullptr);
        Tell(criteria, &ICriteriaSet::put_Criterion, CriterionName(CriterionKind::Category), tag);
        const std::wstring sought = EscapeHtml(L"Категория \"" + m_categories.NameOfTag(tag) + L'"');
        Tell(GetDirectories(m_view.Get()), &IDirectoryCollection::Search, criteria, L"Поиск по категории",
             L"<criterion>Поиск заметок. Вы искали: </criterion><description>" + sought + L"</description>");
    });
    return true;
}

void CommunicationManager::RerunCurrentSearch() {
    ApiCall([&] { UpdateBlocks(); });
    Cards cards;
    for (const auto& [row, listed] : m_listedOrgs)
        cards.insert(cards.end(), listed.cards.begin(), listed.cards.end());
    ApiCall([&] {
        const auto directories = GetDirectories(m_view.Get());
        const auto active = Ask(directories, &IDirectoryCollection::get_ActiveDirectory);
        const auto organisations = Ask(directories, &IDirectoryCollection::get_Directory, kOrganisations);
        if (active.As<IUnknown>() == organisations.As<IUnknown>())
            Tell(directories, &IDirectoryCollection::Search,
                 Ask(directories, &IDirectoryCollection::get_CurrentSearchCriteria),
                 Ask(directories, &IDirectoryCollection::get_CurrentSearchCaption),
                 Ask(directories, &IDirectoryCollection::get_CurrentSearchDescription));
    });
    // Those of another directory's list and the pinned ones have stayed.
    UpdateCards(std::move(cards));
}

} // namespace LumoNotes
