using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>
/// Shows a part of larger content, which the user drags or scrolls with the mouse wheel. A mask on the same object hides the rest.
/// </summary>
public sealed class ScrollView
    : Component, IInitializePotentialDragHandler, IBeginDragHandler, IDragHandler, IEndDragHandler, IScrollHandler
{
    /// <summary>After the user has let go, the content glides on. This fraction of its speed is left after a second.</summary>
    private const float SpeedAfterSecond = 0.1f;

    /// <summary>In canvas units per second. Slower content stops at once.</summary>
    private const float MinGlideSpeed = 5;

    /// <summary>Speed at which elastic content springs back, in units per second for each unit beyond its end.</summary>
    private const float SpringRate = 12;

    /// <summary>When elastic content is dragged beyond its end, each movement keeps only this fraction of the distance beyond it.</summary>
    private const float ElasticFollow = 0.5f;

    /// <summary>In seconds. If the pointer has rested this long before the user lets go, the content doesn't glide on.</summary>
    private const double RestBeforeRelease = 0.1;

    /// <summary>What is scrolled: a direct child of this object.</summary>
    public RectTransform? Content;
    public bool Horizontal;
    public bool Vertical = true;

    /// <summary>Whether the content can be pulled a little beyond its ends.</summary>
    public bool Elastic;

    /// <summary>How many canvas units a notch of the wheel scrolls.</summary>
    public float Sensitivity = 100;

    /// <summary>How fast the offset changes, in canvas units per second.</summary>
    private Vector2 velocity;
    private bool dragging;
    private double movedAt;

    public RectTransform Rect => (RectTransform)Transform;

    /// <summary>Raised when the content has moved.</summary>
    public event Action? Scrolled;

    /// <summary>How far the view is scrolled from the content's left and upper ends.</summary>
    public Vector2 Offset
    {
        get
        {
            if (Content is not { } content) return Vector2.Zero;
            var view = Rect.Rect;
            var inner = content.Rect;
            var position = content.LocalPosition;
            return new Vector2(view.XMin - inner.XMin - position.x, position.y + inner.YMax - view.YMax);
        }
        set
        {
            if (Content is not { } content) return;
            var change = value - Offset;

            // Rounding errors don't count as scrolling.
            if (change.LengthSquared < 1e-6f) return;

            // Scrolling to the right moves the content to the left; scrolling down moves it up.
            content.AnchoredPosition += new Vector2(-change.x, change.y);
            Scrolled?.Invoke();
        }
    }

    /// <summary>The largest possible <see cref="Offset"/>: how much wider and higher the content is than the view.</summary>
    public Vector2 MaxOffset => Content is { } content
        ? new Vector2(MathF.Max(0, content.Size.x - Rect.Size.x), MathF.Max(0, content.Size.y - Rect.Size.y))
        : Vector2.Zero;

    /// <summary>From (0, 0), the lower left end, to (1, 1), the upper right one.</summary>
    public Vector2 NormalizedPosition
    {
        get
        {
            var offset = Offset;
            var hidden = MaxOffset;
            return new Vector2(hidden.x > 0 ? offset.x / hidden.x : 0, hidden.y > 0 ? 1 - offset.y / hidden.y : 1);
        }
        set
        {
            Layout.ArrangeNow();
            velocity = Vector2.Zero;
            Offset = new Vector2(MaxOffset.x * Math.Clamp(value.x, 0, 1), MaxOffset.y * (1 - Math.Clamp(value.y, 0, 1)));
        }
    }

    /// <summary>Scrolls until an element of the content is visible.</summary>
    /// <param name="margin">How much room around the element becomes visible too.</param>
    public void Reveal(RectTransform element, float margin = 0)
    {
        if (Content is not { } content || !element.IsChildOf(content)) return;
        Layout.ArrangeNow();
        var view = Rect.Rect;
        var offset = Offset;
        var corners = element.WorldCorners;
        var lowerLeft = Rect.InverseTransformPoint(corners[0]);
        var upperRight = Rect.InverseTransformPoint(corners[2]);
        lowerLeft -= new Vector3(margin, margin);
        upperRight += new Vector3(margin, margin);
        if (Horizontal) offset.x += MathF.Min(0, lowerLeft.x - view.XMin) + MathF.Max(0, upperRight.x - view.XMax);
        if (Vertical) offset.y += MathF.Max(0, view.YMin - lowerLeft.y) - MathF.Max(0, upperRight.y - view.YMax);
        velocity = Vector2.Zero;
        Offset = Clamped(offset);
    }

    /// <summary>A press stops content that is still gliding.</summary>
    public void OnInitializePotentialDrag(PointerEvent pointer) => velocity = Vector2.Zero;

    public void OnBeginDrag(PointerEvent pointer) => dragging = pointer.IsPrimary;

    public void OnDrag(PointerEvent pointer)
    {
        if (!dragging) return;
        var scale = Rect.LossyScale;
        var change = new Vector2(Horizontal ? -pointer.Delta.x / scale.x : 0, Vertical ? pointer.Delta.y / scale.y : 0);
        var newOffset = Offset + change;
        var allowed = Clamped(newOffset);
        Offset = Elastic ? allowed + (newOffset - allowed) * ElasticFollow : allowed;

        // The average with earlier frames, because a pointer moves unevenly.
        if (Clock.RealDelta > 0) velocity = Vector2.Lerp(velocity, change / Clock.RealDelta, 0.5f);
        movedAt = Clock.RealTime;
    }

    public void OnEndDrag(PointerEvent pointer) => dragging = false;

    public void OnScroll(PointerEvent pointer)
    {
        // If all content is visible, the event also goes to the scroll view around this one.
        var fitsIntoView = MaxOffset.LengthSquared < 1;
        if (fitsIntoView && Transform.Parent?.GetComponentInParent<ScrollView>() is { } outer) outer.OnScroll(pointer);
        velocity = Vector2.Zero;

        // An ordinary wheel also scrolls a view that only moves sideways.
        var notches = pointer.ScrollDelta;
        if (!Vertical && notches.x == 0) notches = new Vector2(-notches.y, 0);
        Offset = Clamped(Offset + new Vector2(Horizontal ? notches.x : 0, Vertical ? -notches.y : 0) * Sensitivity);
    }

    /// <summary>Lets the content glide on after a drag, and moves it back if it was scrolled too far.</summary>
    protected override void AfterUpdate()
    {
        if (dragging && Clock.RealTime - movedAt > RestBeforeRelease) velocity = Vector2.Zero;
        if (dragging || Content is null) return;
        var seconds = Clock.RealDelta;
        var newOffset = Offset + velocity * seconds;
        var isSlow = velocity.LengthSquared < MinGlideSpeed * MinGlideSpeed;
        velocity = isSlow ? Vector2.Zero : velocity * MathF.Pow(SpeedAfterSecond, seconds);

        // This runs in every frame, because the offset can also get too large when the content or the view is resized.
        var allowed = Clamped(newOffset);
        if (newOffset != allowed) velocity = Vector2.Zero;
        var springsBack = Elastic && (newOffset - allowed).LengthSquared > 1;
        Offset = springsBack ? Vector2.Lerp(newOffset, allowed, SpringRate * seconds) : allowed;
    }

    protected override void OnDisable()
    {
        dragging = false;
        velocity = Vector2.Zero;
    }

    private Vector2 Clamped(Vector2 offset)
    {
        var hidden = MaxOffset;
        return new Vector2(Math.Clamp(offset.x, 0, hidden.x), Math.Clamp(offset.y, 0, hidden.y));
    }
}
