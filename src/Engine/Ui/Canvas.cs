using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

public enum CanvasMode
{
    /// <summary>Over the whole window; world units are pixels.</summary>
    Screen,

    /// <summary>Over the viewport of one camera.</summary>
    Viewport,

    /// <summary>A board that stands in the world.</summary>
    World,
}

/// <summary>What interface elements are painted on.</summary>
public sealed class Canvas : Component
{
    public CanvasMode Mode;
    public Camera? Camera;

    /// <summary>Higher ones lie on top.</summary>
    public int SortingOrder;

    /// <summary>Pixels of the window for one unit of the layout.</summary>
    public float ScaleFactor = 1;

    public Rect PixelRect => throw new NotImplementedException();
}

/// <summary>Fades and blocks everything below it as one.</summary>
public sealed class CanvasGroup : Component
{
    public float Alpha = 1;
    public bool Interactable = true;
    public bool BlocksRaycasts = true;
}

/// <summary>Anything that the interface paints.</summary>
public abstract class Graphic : Component
{
    public Color Color = Color.White;

    /// <summary>Whether pointers meet it.</summary>
    public bool RaycastTarget = true;

    public RectTransform Rect => (RectTransform)Transform;
}
