using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Makes a scroll view as high as its content, up to a maximum that depends on the height of the screen.</summary>
public sealed class SyncStuffIt : Component
{
    /// <summary>Difference between the height of the screen and the maximum height of the scroll view, in canvas units.</summary>
    private const float ReservedHeight = 500;

    private LayoutElement layout = null!;

    /// <summary>The view whose content is measured.</summary>
    [field: Stored]
    public ScrollView? ScrollRect { get; set; }

    protected override void Awake() => layout = SceneObject.AddComponent<LayoutElement>();

    protected override void Update()
    {
        if (ScrollRect?.Content is not { } content || GetComponentInParent<Canvas>() is not { } canvas) return;
        var maxHeight = MathF.Truncate(canvas.PixelRect.height / canvas.Transform.LossyScale.y - ReservedHeight);
        layout.PreferredHeight = MathF.Min(content.Size.y, MathF.Max(maxHeight, 0));
    }
}
