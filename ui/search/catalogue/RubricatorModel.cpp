#include "ui/search/catalogue/RubricatorModel.h"

#include "api/rows/tables/RowCount.h"
#include "city/BaseQueryCache.h"
#include "ui/search/rubrics/Rubrics.h"

namespace CoolRubricator {

using namespace RubricatorModelStates;

RubricatorModel::RubricatorModel(City& city)
    : MainRubricsImages(city), m_city(city), m_state(MainScreen(city, *this)) {}

const FoundScreen* RubricatorModel::GetFoundScreen() const {
    return std::get_if<FoundScreen>(&m_state);
}

bool RubricatorModel::GoMainScreen() {
    if (std::holds_alternative<MainScreen>(m_state))
        return false;
    m_state = MainScreen(m_city, *this);
    return true;
}

void RubricatorModel::OpenRubricScreen(std::uint32_t mainRubric) {
    m_state = RubricScreen(m_city, *this, mainRubric);
}

void RubricatorModel::SearchRubrics(const std::wstring& query, int scrollPosition) {
    if (!m_searchClient && RubricCount() > 0)
        m_searchClient = CreateRubricSearchClient(m_city);
    m_state = FoundScreen(m_searchClient.get(), query, OriginOfSearch(scrollPosition));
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
    return RowCount<VeskData::tbl_fil>(m_city);
}

std::uint32_t RubricatorModel::RubricCount() const {
    return RowCount<VeskData::tbl_rub3>(m_city);
}

} // namespace CoolRubricator
