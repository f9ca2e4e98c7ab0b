using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Editor;

/// <summary>What the level editor shares with others.</summary>
public static class BuilderUtils
{
    private const int CheckerSize = 512;

    /// <summary>The editor needs a mouse and a keyboard; every way into it asks here first.</summary>
    public static bool IsAvailable => !Application.IsHandheld && !OperatingSystem.IsBrowser();

    /// <summary>Four squares, with the first colour at the lower right and the upper left.</summary>
    public static Texture2D GenerateCheckerTexture(Color primary, Color secondary)
    {
        var texture = new Texture2D(CheckerSize, CheckerSize, TextureFormat.RGB24, mipMaps: true) { FilterMode = FilterMode.Trilinear };
        for (var y = 0; y < CheckerSize; y++)
            for (var x = 0; x < CheckerSize; x++)
                texture.SetPixel(x, y, x < CheckerSize / 2 != y < CheckerSize / 2 ? primary : secondary);
        texture.Apply();
        return texture;
    }

    /// <summary>The colour with white.</summary>
    public static Texture2D GenerateCheckerTexture(Color color, bool invert) =>
        invert ? GenerateCheckerTexture(Color.White, color) : GenerateCheckerTexture(color, Color.White);
}
