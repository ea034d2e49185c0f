#include "platform/objects/DualInterface.h"

#include "platform/objects/remote/CallValues.h"

HRESULT Platform::InvokeMember(IUnknown& object, const IID& iid, DISPID id, std::span<const VARIANT> arguments,
                               VARIANT* result) try {
    const TypeInfo* type = FindInterface(iid);
    if (!type)
        return TYPE_E_CANTLOADLIBRARY;
    const std::vector<const MemberInfo*> members = AllMembers(*type);
    const auto member = std::ranges::find(members, id, &MemberInfo::id);
    if (member == members.end())
        return DISP_E_MEMBERNOTFOUND;

    const auto parameters = (*member)->parameters;
    if (std::ranges::count(parameters, false, &ParameterInfo::isOut) != std::ssize(arguments))
        return DISP_E_BADPARAMCOUNT;
    CallValues values;
    for (const ParameterInfo& parameter : parameters) {
        values.push_back(parameter.isOut ? Variant() : Variant(arguments.front()));
        arguments = arguments.subspan(parameter.isOut ? 0 : 1);
    }

    const HRESULT answer = CallMember(object, *type, **member, values);
    if (SUCCEEDED(answer) && result && !parameters.empty() && parameters.back().isOut)
        *result = values.back().Detach();
    return answer;
} catch (...) {
    return CaughtResult();
}
