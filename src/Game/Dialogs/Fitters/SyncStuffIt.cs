using Rollendra.Engine.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Makes a scroll view as high as its content, as long as enough of the screen stays free.</summary>
public sealed class SyncStuffIt : Component
{
    /// <summary>What must stay free of the screen's height, in canvas units.</summary>
    private const float FreeHeight = 500;

    private LayoutElement layout = null!;

    /// <summary>The view whose content is measured.</summary>
    [field: Stored]
    public ScrollView? ScrollRect { get; set; }

    protected override void Awake() => layout = SceneObject.AddComponent<LayoutElement>();

    protected override void Update()
    {
        if (ScrollRect?.Content is not { } content || GetComponentInParent<Canvas>() is not { } canvas) return;
        var availableHeight = MathF.Truncate(canvas.PixelRect.height / canvas.Transform.LossyScale.y - FreeHeight);
        layout.PreferredHeight = MathF.Min(content.Size.y, MathF.Max(availableHeight, 0));
    }
}
