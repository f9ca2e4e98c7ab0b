using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Shows a text on a rectangle in the world. It can be read when looking along its z axis.</summary>
public sealed class WorldText : EffectRenderer
{
    public string Text = "";
    public Color Color = Color.White;

    /// <summary>Width and height of the rectangle in units; lines break at its edge.</summary>
    public Vector2 Size = new(4, 1);

    /// <summary>The height of a line in tenths of a unit.</summary>
    public float FontSize = 10;

    /// <summary>Whether to use the largest font size with which the text fits its rectangle.</summary>
    public bool AutoSize;
    public Color OutlineColor = Color.Black;

    /// <summary>From 0 for none to 1.</summary>
    public float OutlineWidth;
    public bool ShadowEnabled;
    public Color ShadowColor = Color.Black.WithAlpha(0.5f);
    public Vector2 ShadowOffset = new(0.5f, -0.5f);

    /// <summary>
    /// From 0 to 1, for the text with its outline and shadow. Copies start opaque, because a running fade doesn't reach them.
    /// </summary>
    [NotStored] public float Opacity = 1;

    /// <summary>Turns to every camera.</summary>
    public bool FacesCamera;

    private TextPicture.Look drawnLook;
    private Texture2D? picture;

    public override Bounds Bounds => new(Transform.Position, Vector3.One * (Size * Transform.LossyScale).Length);

    /// <summary>The number of pixels in the picture that the text is painted on.</summary>
    public int Pixels
    {
        get
        {
            var (width, height, _) = TextPicture.Measure(Size);
            return width * height;
        }
    }

    /// <summary>Adds a rectangle with the picture of the text, which is painted anew if the text has changed.</summary>
    internal override void Write(EffectBatch batch)
    {
        if (Text.Length == 0) return;
        var look = new TextPicture.Look(Text, Size, FontSize, AutoSize, Color,
            OutlineColor, OutlineWidth, ShadowEnabled, ShadowColor, ShadowOffset);
        if (picture is null || look != drawnLook)
        {
            picture = TextPicture.Draw(look);
            drawnLook = look;
        }

        batch.UseTexture(picture);
        var scale = Transform.LossyScale;
        var right = (FacesCamera ? (Vector3)batch.Right : Transform.Right) * (Size.x / 2 * scale.x);
        var up = (FacesCamera ? (Vector3)batch.Up : Transform.Up) * (Size.y / 2 * scale.y);
        var center = Transform.Position;
        batch.Add(center - right - up, center + right - up, center + right + up, center - right + up, Color.White.WithAlpha(Opacity),
            EffectShape.Flat);
    }
}
