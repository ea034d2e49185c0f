#include "app/view/options/RuntimeOptions.h"

namespace {

/// The shared switch, and until that is set the value that earlier versions stored for each city.
class OptMapPseudo3D final : public IOptionValueT<bool> {
public:
    OptMapPseudo3D(OptionSection& city, IOptionValueT<std::optional<bool>>& shared)
        : m_ofCity(city, L"Pseudo3DOn", true), m_shared(shared) {}

    bool Get() const override { return m_shared.Get().value_or(m_ofCity.Get()); }
    bool GetDefault() const override { return m_ofCity.GetDefault(); }
    bool Set(const bool& value) override { return value != Get() && m_shared.Set(value); }

private:
    StoredOption<bool> m_ofCity;
    IOptionValueT<std::optional<bool>>& m_shared;
};

} // namespace

class RuntimeOptions::Impl {
public:
    Impl(CommonOptionsHolder& shared, const std::wstring& cityName, bool antiAliasingByDefault,
         const std::function<void(OptionChange)>& follow)
        : common(shared), city(cityName), antiAliasing(city, L"AntiAliasingOn", antiAliasingByDefault,
                                                       [follow] { follow(OptionChange::MapAntiAliasing); }) {
        city.Load();
        common.views[this] = follow;
    }

    ~Impl() { common.views.erase(this); }

    CommonOptionsHolder& common;
    OptionSection city;
    StoredOption<bool> antiAliasing;
    OptMapPseudo3D pseudo3D{city, common.pseudo3DOn};
};

RuntimeOptions::RuntimeOptions(const std::wstring& cityName, bool antiAliasingByDefault, Follower follower)
    : m_impl(std::make_unique<Impl>(*m_common, cityName, antiAliasingByDefault,
                                    [this, follower](OptionChange change) { follower(*this, change); })) {
    for (int change = 0; change <= static_cast<int>(OptionChange::MapAntiAliasing); ++change)
        follower(*this, static_cast<OptionChange>(change));
}

RuntimeOptions::~RuntimeOptions() {
    Save();
}

void RuntimeOptions::Save() {
    m_impl->city.Save();
    m_common->section.Save();
}

IOptionValueT<bool>* RuntimeOptions::GetMapAntiAliasing() {
    return &m_impl->antiAliasing;
}

IOptionValueT<bool>* RuntimeOptions::GetMapPseudo3D() {
    return &m_impl->pseudo3D;
}
