namespace Rollendra.Engine.Graphics;

/// <summary>The texture units of all samplers. Each sampler has its own, so that most textures stay bound for a whole view.</summary>
internal static class TextureUnits
{
    public const int Materials = 0;
    public const int Volume = 1;
    public const int SunMap = 2;
    public const int Main = 3;
    public const int Paper = 4;
    public const int Normals = 5;
    public const int Emission = 6;
    public const int Occlusion = 7;
    public const int LampMap = 8;
    public const int Print = 9;
    public const int Metal = 10;
    public const int SharpSunMap = 11;

    public static readonly (string Name, int Unit)[] Names =
    [
        ("materials", Materials),
        ("volume", Volume),
        ("sunMap", SunMap),
        ("mainTexture", Main),
        ("paper", Paper),
        ("normalTexture", Normals),
        ("emissionTexture", Emission),
        ("occlusionTexture", Occlusion),
        ("lampMap", LampMap),
        ("printTile", Print),
        ("metalTexture", Metal),
        ("sharpSunMap", SharpSunMap),
    ];
}
