// Figures as TextureFade has them, but without light: to see what that costs.
#pragma depth on
void main() {
    result = color;
}
