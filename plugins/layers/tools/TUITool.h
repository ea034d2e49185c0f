#pragma once

#include "plugins/layers/api/JQMapTool.h"
#include "plugins/layers/api/JQMapWork.h"
#include "plugins/layers/document/ObjectValues.h"

namespace LumoLayer {

/// With it the user places an object on the map. It is the map's current tool from its making until it is destroyed, or
/// the user takes another one.
class TUITool {
public:
    struct Events {
        /// The geographic place of the first point, whenever it changes.
        std::function<void(const TMapPointRec&)> onFirstPoint;
        /// Another tool has taken over. The handler may destroy this one.
        std::function<void()> onDeactivated;
    };

    virtual ~TUITool();
    TUITool(const TUITool&) = delete;
    TUITool& operator=(const TUITool&) = delete;

    int PointCount() const { return static_cast<int>(FMapPoints.size()); }
    /// Puts the points into the list that the constructor was given.
    void WriteBack() const;

protected:
    /// The target has geographic points. It and the map must outlive the tool.
    TUITool(TJQMap& map, std::vector<TMapPointRec>& target, Events events);

    std::vector<TMapPointRec> FMapPoints;
};

class TUIPointTool : public TUITool {
public:
    TUIPointTool(TJQMap& map, std::vector<TMapPointRec>& target, Events events);

    void SetIcon(const TIconLook& icon);
};

class TUILineTool : public TUITool {
public:
    TUILineTool(TJQMap& map, std::vector<TMapPointRec>& target, Events events);

    void SetLook(const TLineLook& line);
};

class TUIPolyTool : public TUITool {
public:
    TUIPolyTool(TJQMap& map, std::vector<TMapPointRec>& target, Events events);

    void SetLook(const TLineLook& line, const TFillLook& fill);
};

} // namespace LumoLayer
