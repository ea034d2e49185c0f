#include "app/shell/VeskMain.h"

int main(int argc, char** argv) {
    return VeskMain(argc, argv);
}
