#include "stat/counting/StatCollectorCOMObject.h"

#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"
#include "stat/files/collectors/StatCollector.h"

namespace Private {

/// Tells the program's own field sets from those that a plug-in has made up.
struct IStatFieldSetInternal : IUnknown {
    static constexpr IID kIid{0x5B894CF2, 0xF7CF, 0x4EB7, {0x86, 0x6C, 0xA5, 0xBB, 0xBC, 0x8D, 0xCF, 0xFD}};

    virtual const Stat::ExtStat::IFieldSet& GetFieldSet() const = 0;
};

} // namespace Private

namespace ExtStat {
namespace {

template <class Fields>
class StatFieldSetCOMObject final : public Object<VeskHStat::IFieldSet, Private::IStatFieldSetInternal> {
public:
    explicit StatFieldSetCOMObject(Fields fields) : m_fields(std::move(fields)) {}

    HRESULT GetValue(BSTR tag, VARIANT* value) override {
        return ApiResult(value, [&] { return m_fields.GetValue(BstrView(tag)); });
    }

    HRESULT SetValue(BSTR tag, VARIANT value) override {
        return ApiCall([&] { m_fields.SetValue(BstrView(tag), value); });
    }

    const ExtStat::IFieldSet& GetFieldSet() const override { return m_fields; }

private:
    Fields m_fields;
};

/// Valid as long as the object.
const IFieldSet& FieldsOf(VeskHStat::IFieldSet* object) {
    const auto own = ComPtr(object).As<Private::IStatFieldSetInternal>();
    if (!own)
        RefuseCall(E_FAIL);
    return own->GetFieldSet();
}

template <class COMObject, class Content>
ComPtr<COMObject> ObjectOf(const std::shared_ptr<Content>& content) {
    auto object = content->apiObject.template Lock<COMObject>();
    if (!object) {
        object = MakeObject<COMObject>(content);
        content->apiObject.Assign(object.Get());
    }
    return object;
}

class StatTableCOMObject final : public Object<VeskHStat::IStatTable>, public VeskCOMUtil::COMWeakPtrSupport {
public:
    explicit StatTableCOMObject(std::shared_ptr<StatTable> table) : m_table(std::move(table)) {}
    ~StatTableCOMObject() override { Detach(); }

    HRESULT NewRecord(VeskHStat::IFieldSet** record) override {
        return ApiResult(record,
                         [&] { return MakeObject<StatFieldSetCOMObject<DoubleFieldSet>>(m_table->NewRecord()); });
    }

    HRESULT AddRecord(VeskHStat::IFieldSet* record) override {
        return ApiCall([&] { m_table->AddRecord(FieldsOf(record)); });
    }

    HRESULT Flush() override {
        return ApiCall([&] { m_table->Flush(); });
    }

private:
    std::shared_ptr<StatTable> m_table;
};

class StatCollectorCOMObject final : public Object<VeskHStat::IStatCollector>, public VeskCOMUtil::COMWeakPtrSupport {
public:
    explicit StatCollectorCOMObject(std::shared_ptr<StatCollector> collector) : m_collector(std::move(collector)) {}
    ~StatCollectorCOMObject() override { Detach(); }

    HRESULT NewTableKey(VeskHStat::IFieldSet** key) override {
        return ApiResult(key, [&] { return MakeObject<StatFieldSetCOMObject<FieldSet>>(m_collector->NewTableKey()); });
    }

    HRESULT GetTable(VeskHStat::IFieldSet* key, VeskHStat::IStatTable** table) override {
        return ApiResult(table, [&] { return ObjectOf<StatTableCOMObject>(m_collector->GetTable(FieldsOf(key))); });
    }

private:
    std::shared_ptr<StatCollector> m_collector;
};

} // namespace

ComPtr<VeskHStat::IStatCollector> GetCOMObject(const std::shared_ptr<StatCollector>& collector) {
    return ObjectOf<StatCollectorCOMObject>(collector);
}

} // namespace ExtStat
