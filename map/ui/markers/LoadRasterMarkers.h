#pragma once

class City;

/// Gives the map's raster layers their pictures, as the files in the archive's folder "RasterMarkers/" list them, one
/// file for each layer's name. A layer whose file is missing or broken gets none. Throws at a picture that is none.
void LoadRasterMarkers(City& city);
