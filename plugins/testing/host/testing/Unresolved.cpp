// A library that needs what nobody has.

int DefinedNowhere();

extern "C" int CreateVeskPlugin(void**) {
    return DefinedNowhere();
}
