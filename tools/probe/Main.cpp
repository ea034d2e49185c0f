#include "tools/probe/Verb.h"

#include <iostream>

int main(int argc, char** argv) {
    return Probe::Run({argv + 1, argv + argc}, std::cout, std::cerr);
}
