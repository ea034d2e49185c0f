#pragma once

#include "api/idl/Connection.h"
#include "api/util/ApiCall.h"
#include "platform/objects/Object.h"

#include <functional>

/// Lets a function take the answer of IVeskConnectionOptions::RequestProxyOptions. The function may be empty.
class VeskConnectionOptionsCallback final : public Object<VeskCore::IVeskConnectionOptionsCallback> {
public:
    using Function = std::function<void(VeskCore::IVeskProxyOptions*)>;

    explicit VeskConnectionOptionsCallback(Function function) : m_function(std::move(function)) {}

    HRESULT OnProxyOptionsReady(VeskCore::IVeskProxyOptions* options) override {
        return ApiCall([&] {
            RequireArgument(options);
            if (m_function)
                m_function(options);
        });
    }

private:
    Function m_function;
};
