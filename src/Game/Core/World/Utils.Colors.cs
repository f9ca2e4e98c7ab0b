using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

public static partial class Utils
{
    public static Color RandomColor() => new(Random.Shared.NextSingle(), Random.Shared.NextSingle(), Random.Shared.NextSingle());

    /// <summary>Always returns a grey with the brightness V, because it modifies white, which has no hue and saturation.</summary>
    public static Color HSV(float H, float S, float V) => Color.White.TransformHSV(H * 360, S, V);

    /// <summary>Creates a colour wheel that is white in the centre and red at its left edge.</summary>
    /// <param name="outsideColor">Colour of the corners. Black by default.</param>
    /// <param name="mipCount">1 for a texture without mipmaps.</param>
    /// <param name="linear">Has no effect, because all textures use the same colour space.</param>
    public static Texture2D CreateColorWheelTexture(
        int width, int height, Color? outsideColor = null, TextureFormat format = TextureFormat.RGBA32, int mipCount = -1,
        bool linear = false)
    {
        var wheel = new Texture2D(width, height, format, mipMaps: mipCount != 1);
        var center = new Vector2(width, height) / 2;
        for (var y = 0; y < height; y++)
        {
            for (var x = 0; x < width; x++)
            {
                var inwards = center - new Vector2(x, y);
                var hue = (MathF.Atan2(inwards.y, inwards.x) / MathF.Tau + 1) % 1;
                var saturation = (inwards / center).Length;
                wheel.SetPixel(x, y, saturation < 1 ? Color.White.Lerp(PureHue(hue), saturation) : outsideColor ?? Color.Black);
            }
        }

        wheel.Apply();
        return wheel;
    }

    /// <param name="hue">From 0 (red) through 1/3 (green) and 2/3 (blue) to 1 (red again).</param>
    private static Color PureHue(float hue)
    {
        return new Color(Channel(0), Channel(4), Channel(2));

        // Each channel is 1 for a third of the wheel and 0 for another third. In between, it changes linearly.
        float Channel(float shiftInSixths) => Math.Clamp(MathF.Abs((hue * 6 + shiftInSixths) % 6 - 3) - 1, 0, 1);
    }
}
