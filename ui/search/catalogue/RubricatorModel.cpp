#include "ui/search/catalogue/RubricatorModel.h"

#include "api/rows/tables/RowCount.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/BaseQueryCache.h"
#include "stat/counting/UiElementsCounter.h"
#include "ui/search/rubrics/Rubrics.h"

namespace CoolRubricator {

using namespace RubricatorModelStates;

RubricatorModel::RubricatorModel(BaseViewThreadContext& context)
    : MainRubricsImages(context.GetCity()), m_context(context), m_state(MainScreen(context.GetCity(), *this)) {}

const FoundScreen* RubricatorModel::GetFoundScreen() const {
    return std::get_if<FoundScreen>(&m_state);
}

bool RubricatorModel::GoMainScreen() {
    if (std::holds_alternative<MainScreen>(m_state))
        return false;
    m_state = MainScreen(m_context.GetCity(), *this);
    return true;
}

void RubricatorModel::OpenRubricScreen(std::uint32_t mainRubric) {
    m_state = RubricScreen(m_context.GetCity(), *this, mainRubric);
}

void RubricatorModel::SearchRubrics(const std::wstring& query, int scrollPosition) {
    const bool isRefined = GetFoundScreen() != nullptr;
    if (!m_searchClient && RubricCount() > 0)
        m_searchClient = CreateRubricSearchClient(m_context.GetCity());
    m_state = FoundScreen(m_searchClient.get(), query, OriginOfSearch(scrollPosition));
    if (!isRefined)
        m_context.GetUiElementsCounter().Count(L"Перехода в экран поиска рубрикатора");
}

PreviousScreen RubricatorModel::OriginOfSearch(int scrollPosition) const {
    if (const FoundScreen* found = GetFoundScreen())
        return found->previous;
    if (const auto* main = std::get_if<MainScreen>(&m_state))
        return {*main, scrollPosition};
    return {std::get<RubricScreen>(m_state), scrollPosition};
}

bool RubricatorModel::LeaveEmptySearch() {
    const FoundScreen* found = GetFoundScreen();
    return found && found->rubrics.empty() && GoMainScreen();
}

std::uint32_t RubricatorModel::FirmCount() const {
    return RowCount<VeskData::tbl_fil>(m_context.GetCity());
}

std::uint32_t RubricatorModel::RubricCount() const {
    return RowCount<VeskData::tbl_rub3>(m_context.GetCity());
}

} // namespace CoolRubricator
