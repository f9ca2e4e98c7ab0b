using Rollendra.Engine.App;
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

    /// <summary>A flat board in the world. One camera shows it, on top of all other objects. It gets no pointer events.</summary>
    World,
}

/// <summary>
/// The surface on which interface elements are painted. They are children of its object. A canvas inside another one is painted like any
/// other element, unless it has a sorting order of its own.
/// </summary>
public sealed class Canvas : Component
{
    [Stored] private CanvasMode mode;
    [Stored] private Camera? camera;
    [Stored] private int sortingOrder;
    [Stored] private float scaleFactor = 1;

    public CanvasMode Mode
    {
        get => mode;
        set
        {
            mode = value;
            Fit();
        }
    }

    public Camera? Camera
    {
        get => camera;
        set
        {
            camera = value;
            Fit();
        }
    }

    /// <summary>All active canvases.</summary>
    public static IReadOnlyList<Canvas> All => Canvases.All;

    /// <summary>Canvases with a higher order lie on top. A nested one is only compared with those that have the same root.</summary>
    public int SortingOrder
    {
        get => sortingOrder;
        set
        {
            if (sortingOrder == value) return;
            sortingOrder = value;
            Canvases.MarkReordered(SceneObject.Transform);
        }
    }

    /// <summary>How many pixels of the window one layout unit takes.</summary>
    public float ScaleFactor
    {
        get => IsRoot ? scaleFactor : Root.scaleFactor;
        set
        {
            if (scaleFactor == value || !(value > 0) || !float.IsFinite(value)) return;
            scaleFactor = value;
            Fit();
        }
    }

    /// <summary>False for a canvas inside another one.</summary>
    public bool IsRoot => Transform.Parent?.SceneObject.GetComponentInParent<Canvas>() is null;

    /// <summary>The outermost canvas around this one, or the canvas itself if it isn't nested.</summary>
    public Canvas Root
    {
        get
        {
            var root = this;
            while (root.Transform.Parent?.SceneObject.GetComponentInParent<Canvas>() is { } outer) root = outer;
            return root;
        }
    }

    /// <summary>The part of the window that the canvas fills, in pixels from the lower left corner.</summary>
    public Rect PixelRect
    {
        get
        {
            var root = Root;
            if (root.mode == CanvasMode.Screen || root.camera is not { IsAlive: true } shownBy)
                return new Rect(0, 0, Screen.Width, Screen.Height);

            // A viewport is a part of the window, from 0 to 1.
            var left = MathF.Round(shownBy.Viewport.x * Screen.Width);
            var bottom = MathF.Round(shownBy.Viewport.y * Screen.Height);
            return new Rect(left, bottom, shownBy.PixelWidth, shownBy.PixelHeight);
        }
    }

    /// <summary>Creates an object with a canvas. Interface elements are added as its children.</summary>
    public static Canvas Create(string name, int sortingOrder = 0, Transform? parent = null)
    {
        var canvas = SceneObject.WithRect(name, parent).AddComponent<Canvas>();
        canvas.SortingOrder = sortingOrder;
        return canvas;
    }

    internal PaintList Paints { get; private set; } = null!;

    internal RectTransform Rect { get; private set; } = null!;

    /// <summary>Whether the canvas is painted separately, not as a part of the canvas around it.</summary>
    internal bool IsPaintedSeparately => sortingOrder != 0 || IsRoot;

    protected override void Awake()
    {
        Rect = Transform as RectTransform ?? throw new InvalidOperationException($"The canvas [{Name}] needs an object with a rectangle.");
        Rect.Canvas = this;
        Paints = new PaintList(this);
    }

    protected override void OnEnable()
    {
        // Rect is null if Awake() has thrown an exception.
        if (Rect is null) return;
        Canvases.Add(this);
        Fit();
    }

    protected override void OnDisable()
    {
        Canvases.Remove(this);

        // Frees the cached pictures, so that closed pages take no memory on the graphics card.
        Paints?.Dispose();
    }

    /// <summary>Resizes the canvas to the window or viewport, so that one world unit is one pixel.</summary>
    internal void Fit()
    {
        if (!Running || mode == CanvasMode.World || !IsRoot) return;
        var pixels = PixelRect;
        Rect.LocalScale = new Vector3(scaleFactor, scaleFactor, scaleFactor);
        Rect.AnchorMin = Rect.AnchorMax = Vector2.Zero;
        Rect.SizeDelta = pixels.Size / scaleFactor;
        Rect.Position = new Vector3(pixels.x + pixels.width * Rect.Pivot.x, pixels.y + pixels.height * Rect.Pivot.y);
    }
}
