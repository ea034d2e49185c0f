#pragma once

/// Lets MakeControlOfClass make the controls of search groups by the names of their classes. Fields and combo boxes
/// come with their clone controllers.
void RegisterSearchControlClasses();
