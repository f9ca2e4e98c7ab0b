/*
 * Asks the shader library for a list of shaders with many combinations of features, and checks
 * through the log that none of them causes a problem.
 */
using Xunit;

namespace Rollendra.Engine.Tests.Graphics;

public sealed class ShaderTests
{
    /// <summary>The shader variants that scenes use, including those with the most features at once.</summary>
    private static readonly (string Name, string[] Features)[] variants =
    [
        ("surface",
        [
            "", "VOLUME SEAMS MARBLES=1", "VOLUME SEAMS SUN_MAP MARBLES=4 LAMPS=1 LAMP_SHADOWS",
            "VOLUME SEAMS SUN_MAP LAMPS=int(lampInfo.x)",
            "TEXTURE CUTOUT NORMALS OCCLUSION EMISSION EMISSION_TEXTURE SUN_MAP VOLUME MARBLES=4 LAMPS=4 LAMP_SHADOWS",
            "UNLIT TEXTURE ALPHA", "UNLIT CUTOUT", "EMISSION ALPHA", "FINISH", "TEXTURE NORMALS FINISH METAL_MAP ALPHA",
        ]),
        ("marble", [.. from look in (string[])["glass", "metal", "rubber", "plastic", "ghost GHOST"]
            from more in (string[])["", " FADED", " VOLUME"] select $"LOOK={look}{more}"]),
        ("effect", ["", "TEXTURE"]),
        ("strip", ["", "VOLUME", "VOLUME SUN_MAP", "GLOWING"]),
        ("curtain", ["", "GLOWING"]),
        ("final", ["SMOOTH", "SMOOTH BLOOM", "BLOOM"]),
        ("paper", ["", "TILE"]), ("caster", [""]), ("hull", [""]), ("disc", [""]), ("glow", [""]), ("blur", [""]), ("grey", [""]),
        ("plain", ["", "Broken"]), ("soften", [""]),
    ];

    [Fact]
    public void All_shader_variants_compile()
    {
        // The shaders need the graphics context that the scene's window provides.
        using var scene = new DrawnScene();
        using var heard = new LogRecorder();
        // Kept in a variable, because the property creates a new library whenever it is read.
        var shaders = scene.Shaders;

        foreach (var (name, features) in variants)
            foreach (var feature in features) shaders.Get(name, feature);

        // The results of Get are not looked at, so a shader that fails without an exception is
        // noticed here. The recorder must therefore exist before the first request.
        Assert.Empty(heard.Problems);
    }
}
