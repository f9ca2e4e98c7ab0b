using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws a text on a rectangle in the world. It is readable when looking in the direction of its z axis.</summary>
public sealed class WorldText : EffectRenderer
{
    public string Text = "";
    public Color Color = Color.White;

    /// <summary>The width and height of the rectangle in units. Longer lines are wrapped.</summary>
    public Vector2 Size = new(4, 1);

    /// <summary>The height of a line in tenths of a unit. A text that doesn't fit into the rectangle is drawn smaller.</summary>
    public float FontSize = 10;

    /// <summary>Whether to ignore <see cref="FontSize"/> and use the largest size at which the text fits into the rectangle.</summary>
    public bool AutoSize;
    public Color OutlineColor = Color.Black;

    /// <summary>From 0 (no outline) to 1.</summary>
    public float OutlineWidth;
    public bool ShadowEnabled;
    public Color ShadowColor = Color.Black.WithAlpha(0.5f);
    public Vector2 ShadowOffset = new(0.5f, -0.5f);

    /// <summary>
    /// The opacity of the text with its outline and shadow, from 0 to 1. It isn't copied with the object: an animation that fades the
    /// original wouldn't affect the copy, which would stay half transparent.
    /// </summary>
    [NotStored] public float Opacity = 1;

    /// <summary>Whether the text always faces the camera, in each view.</summary>
    public bool FacesCamera;

    private TextPicture.Look drawnLook;
    private Texture2D? picture;

    public override Bounds Bounds => new(Transform.Position, Vector3.One * (Size * Transform.LossyScale).Length);

    /// <summary>The number of pixels in the text's texture.</summary>
    public int Pixels
    {
        get
        {
            var (width, height, _) = TextPicture.Measure(Size);
            return width * height;
        }
    }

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
