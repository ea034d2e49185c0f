#include "plugins/notes/search/NodesDirController.h"

#include "api/idl/Criteria.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"
#include "plugins/notes/cards/NodesCellController.h"
#include "plugins/notes/model/NoteTexts.h"

using namespace VeskCore;

namespace LumoNotes {
namespace {

/// Both filters ask for what was sought last, even when an older search holds them.
class NodesQuickTextFilter final : public Object<IStdDirectoryQuickFilter> {
public:
    explicit NodesQuickTextFilter(std::weak_ptr<IInfoMatcher> matcher) : m_matcher(std::move(matcher)) {}

    HRESULT SkipCount(LONG row, LONG* count) override {
        return ApiResult(count, [&] { return std::shared_ptr(m_matcher)->MatchText(row); });
    }

private:
    const std::weak_ptr<IInfoMatcher> m_matcher;
};

class NodesQuickCategoryFilter final : public Object<IStdDirectoryQuickFilter> {
public:
    explicit NodesQuickCategoryFilter(std::weak_ptr<ICategoryMatcher> matcher) : m_matcher(std::move(matcher)) {}

    HRESULT SkipCount(LONG row, LONG* count) override {
        return ApiResult(count, [&] { return std::shared_ptr(m_matcher)->MatchCategory(row); });
    }

private:
    const std::weak_ptr<ICategoryMatcher> m_matcher;
};

std::optional<std::wstring> ReadCriterion(IDirectoryCriteriaHelper* criteria, CriterionKind kind) {
    const std::wstring name = CriterionName(kind);
    if (!Ask(criteria, &IDirectoryCriteriaHelper::get_Exists, name))
        return std::nullopt;
    return Ask(criteria, &IDirectoryCriteriaHelper::get_Criterion, name).AsText();
}

class NodesDirController final : public Object<IStdDirectoryCustomController, IStdDirectoryCustomFilterController> {
public:
    explicit NodesDirController(std::weak_ptr<IDirectoryInterface> core)
        : m_core(std::move(core)), m_cellController(MakeNodesCellController(m_core)) {}

    HRESULT MakeCellController(IStdDirectoryCellInfo* info, IStdDirectoryCellCustomController** controller) override {
        return ApiResult(controller, [&] {
            RequireArgument(info);
            const std::shared_ptr core(m_core);
            return m_cellController;
        });
    }

    HRESULT CustomizeQuery(IDirectoryCriteriaHelper* criteria, IStdDirectoryQueryCustomize* query) override {
        return ApiCall([&] {
            const std::shared_ptr core(m_core);
            if (const auto text = ReadCriterion(criteria, CriterionKind::Text)) {
                core->SetText(*text);
                AddFilter<NodesQuickTextFilter>(query);
            }
            if (const auto tag = ReadCriterion(criteria, CriterionKind::Category)) {
                core->SetCategoryTag(*tag);
                AddFilter<NodesQuickCategoryFilter>(query);
            }
        });
    }

private:
    template <class Filter>
    void AddFilter(IStdDirectoryQueryCustomize* query) const {
        Tell(query, &IStdDirectoryQueryCustomize::AddFilter, MakeObject<Filter>(m_core));
    }

    const std::weak_ptr<IDirectoryInterface> m_core;
    const ComPtr<IStdDirectoryCellCustomController> m_cellController;
};

} // namespace

ComPtr<IStdDirectoryCustomController> MakeNodesDirController(std::weak_ptr<IDirectoryInterface> core) {
    return MakeObject<NodesDirController>(std::move(core));
}

} // namespace LumoNotes
