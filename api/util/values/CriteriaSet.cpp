#include "api/util/values/CriteriaSet.h"

#include "api/util/ApiCall.h"

#include <set>

namespace VeskUtil {

using namespace VeskCore;

namespace {

std::wstring_view GroupOf(std::wstring_view name) {
    const std::size_t colon = name.rfind(L':');
    return colon == name.npos ? name : name.substr(0, colon + 1);
}

class DirectoryCriteriaHelper final : public Object<IDirectoryCriteriaHelper> {
public:
    explicit DirectoryCriteriaHelper(const ComPtr<ICriteriaSet>& source) {
        for (LONG index = 0, count = Ask(source, &ICriteriaSet::get_Count); index < count; ++index) {
            const std::wstring name = Ask(source, &ICriteriaSet::get_CriterionName, index);
            m_criteria.emplace(name, Ask(source, &ICriteriaSet::get_CriterionValue, index));
            m_openGroups.emplace(GroupOf(name));
        }
    }

    HRESULT get_Exists(BSTR name, VARIANT_BOOL* exists) override {
        return ApiResult(exists, [&] {
            RequireArgument(name);
            return m_criteria.contains(BstrView(name));
        });
    }

    HRESULT get_Criterion(BSTR name, VARIANT* value) override {
        return ApiResult(value, [&]() -> std::optional<Variant> {
            RequireArgument(name);
            const auto found = m_criteria.find(BstrView(name));
            if (found == m_criteria.end())
                return std::nullopt;

            const std::wstring_view group = GroupOf(found->first);
            std::erase_if(m_openGroups, [&](const std::wstring& open) { return open.starts_with(group); });
            return found->second;
        });
    }

    HRESULT get_UsedAll(VARIANT_BOOL* usedAll) override {
        return ApiResult(usedAll, [&] { return m_openGroups.empty(); });
    }

private:
    std::map<std::wstring, Variant, std::less<>> m_criteria;
    std::set<std::wstring> m_openGroups;
};

} // namespace

HRESULT CriteriaSet::get_Criterion(BSTR name, VARIANT* value) {
    return ApiResult(value, [&] {
        const Variant* found = Find(RequireText(name));
        return found ? std::optional(*found) : std::nullopt;
    });
}

HRESULT CriteriaSet::put_Criterion(BSTR name, VARIANT value) {
    return ApiCall([&] {
        std::wstring key(RequireText(name));
        if (m_readOnly)
            return E_FAIL;

        m_criteria.insert_or_assign(std::move(key), Variant(value));
        return S_OK;
    });
}

HRESULT CriteriaSet::get_Empty(VARIANT_BOOL* empty) {
    return ApiResult(empty, [&] { return m_criteria.empty(); });
}

HRESULT CriteriaSet::get_Count(LONG* count) {
    return ApiResult(count, [&] { return m_criteria.size(); });
}

HRESULT CriteriaSet::get_CriterionName(LONG index, BSTR* name) {
    return ApiResult(name, [&] { return At(index).first; });
}

HRESULT CriteriaSet::get_CriterionValue(LONG index, VARIANT* value) {
    return ApiResult(value, [&] { return At(index).second; });
}

HRESULT CriteriaSet::get_Exists(BSTR name, VARIANT_BOOL* exists) {
    return ApiResult(exists, [&] { return m_criteria.contains(RequireText(name)); });
}

const Variant* CriteriaSet::Find(std::wstring_view name) const {
    const auto found = m_criteria.find(name);
    return found == m_criteria.end() ? nullptr : &found->second;
}

const CriteriaSet::Criteria::value_type& CriteriaSet::At(LONG index) const {
    RequireArgument(index >= 0 && index < std::ssize(m_criteria));
    return *std::next(m_criteria.begin(), index);
}

ComPtr<ICriteriaSet> CreateCriteriaSet() {
    return MakeObject<CriteriaSet>();
}

ComPtr<ICriteriaSet> CloneCriteriaSet(const ComPtr<ICriteriaSet>& source, bool readOnly) {
    if (!source)
        return nullptr;

    const auto clone = MakeObject<CriteriaSet>();
    for (LONG index = 0, count = Ask(source, &ICriteriaSet::get_Count); index < count; ++index) {
        const Variant value = Ask(source, &ICriteriaSet::get_CriterionValue, index);
        Tell(clone, &ICriteriaSet::put_Criterion, Ask(source, &ICriteriaSet::get_CriterionName, index), value);
    }
    clone->SetReadOnly(readOnly);
    return clone;
}

ComPtr<IDirectoryCriteriaHelper> CreateDirectoryCriteriaHelper(const ComPtr<ICriteriaSet>& source) {
    return MakeObject<DirectoryCriteriaHelper>(source);
}

} // namespace VeskUtil
