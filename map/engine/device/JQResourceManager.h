#pragma once

#include "platform/Types.h"

#include <map>
#include <memory>
#include <mutex>

namespace jqMap {

class JQRaster;

class IJQCursor {
public:
    virtual ~IJQCursor() = default;

    /// Good while this object lives.
    virtual HCURSOR GetHandle() const = 0;
};

class IJQResourceManager {
public:
    virtual HINSTANCE GetModule() const = 0;
    /// Both are null for a resource that the module lacks. A damaged picture raises as JQRaster does.
    virtual std::shared_ptr<JQRaster> GetRaster(WORD id) = 0;
    virtual std::shared_ptr<IJQCursor> GetCursor(WORD id) = 0;

protected:
    ~IJQResourceManager() = default;
};

/// Loads each picture and cursor of a module once. Any thread may ask.
class JQResourceManager : public IJQResourceManager {
public:
    virtual ~JQResourceManager() = default;

    /// To be called before the first resource is asked for.
    void SetModule(HINSTANCE module) { m_module = module; }
    HINSTANCE GetModule() const override { return m_module; }
    std::shared_ptr<JQRaster> GetRaster(WORD id) override;
    std::shared_ptr<IJQCursor> GetCursor(WORD id) override;

private:
    class JQCursorImpl;

    std::shared_ptr<JQRaster> LoadRaster(WORD id) const;
    /// Whether the module has a PNG file under that id.
    bool LoadResourceData(WORD id) const;

    HINSTANCE m_module = nullptr;
    std::mutex m_lock;
    std::map<WORD, std::shared_ptr<JQRaster>> m_rasters;
    std::map<WORD, std::shared_ptr<IJQCursor>> m_cursors;
};

} // namespace jqMap
