#include "ui/frame/banners/BannerRotation.h"

#include "city/City.h"
#include "core/drawing/LoadImage.h"
#include "core/log/Log.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/adverts/picture_tables.h"
#include "data/tables/organisations/tbl_org.h"
#include "platform/drawing/WinImage.h"
#include "platform/sync/WallClock.h"
#include "strings/EngineText.h"
#include "strings/SearchFieldText.h"

#include <random>

namespace {

void Report(const std::exception& error) {
    VeskLog::Log<VeskLog::ERROR>(L"Banner") << error.what();
}

/// Seeded by the clock, so that a run on the virtual clock repeats itself.
std::uint32_t RandomBelow(std::uint32_t count, BannerKind kind) {
    return std::mt19937(static_cast<unsigned>(GetWallClockSeconds()) + static_cast<unsigned>(kind))() % count;
}

} // namespace

BannerRotation::BannerRotation(City& city, BannerKind kind, std::function<void(const BannerClick&)> onClick)
    : m_city(city), m_kind(kind), m_onClick(std::move(onClick)) {
    if (kind == BannerKind::Main)
        Open<VeskData::tbl_banner_main>();
    else
        Open<VeskData::tbl_banner_toolbar>();
    Turn();
}

BannerRotation::~BannerRotation() = default;

template <class Table>
void BannerRotation::Open() try {
    const Table* table = m_city.GetDataFile().get_tables().get<Table>();
    if (!table || table->row_count() == 0)
        return;
    m_query = table->make_query();
    m_rowCount = table->row_count();
    m_row = RandomBelow(m_rowCount, m_kind);
} catch (const std::exception& error) {
    Report(error);
}

void BannerRotation::Start(HWND window, UINT milliseconds, std::function<void()> turned) {
    if (!m_picture || m_rowCount < 2 || milliseconds == 0)
        return;
    const auto procedure = [=, this](HWND timer, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_TIMER && !IsIconic(GetAncestor(window, GA_ROOT))) {
            Turn();
            turned();
        }
        return DefWindowProcW(timer, message, wParam, lParam);
    };
    m_timer.emplace(procedure, WindowOptions{.parent = HWND_MESSAGE});
    SetTimer(m_timer->Handle(), 1, milliseconds, nullptr);
}

void BannerRotation::Turn() {
    for (std::uint32_t tried = 0; tried < m_rowCount; ++tried) {
        m_row = m_row % m_rowCount + 1;
        if (Load(m_row))
            return;
    }
}

bool BannerRotation::Load(std::uint32_t row) try {
    const auto picture = m_query->seek(row) ? LoadImageFromMemory(m_query->pict()) : nullptr;
    if (!picture)
        return false;
    m_organisation = m_query->org();
    m_picture.emplace(*picture);
    return true;
} catch (const std::exception& error) {
    Report(error);
    return false;
}

void BannerRotation::Release(bool inside) {
    const std::uint32_t organisation = std::exchange(m_pressed, 0);
    if (!inside || organisation == 0)
        return;
    const auto* organisations = m_city.GetDataFile().get_tables().get<VeskData::tbl_org>();
    if (!organisations || organisation > organisations->size())
        return;

    const std::wstring name = organisations->get_name(organisation);
    m_onClick({m_kind, organisation, StringResourceWithName(SearchFieldText::kOrganisationCaption, name),
               StringResourceWithName(EngineText::kOrganisationCriterion, XmlEscape(name))});
}
