using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Sets the opacity of a block and its children between two limits, by a value that usually comes from another block.</summary>
public sealed class FadeMaterial : Component
{
    private Material[] mats = [];
    private List<WorldText> texts = [];
    private float value;

    [field: Stored] public float Min { get; set; }
    [field: Stored] public float Max { get; set; } = 1;

    /// <summary>Stored in levels, but without any effect: the fade is always linear.</summary>
    [field: Stored] public Ease Ease { get; set; } = Ease.Linear;

    /// <summary>At 0 the opacity is <see cref="Min"/>, at 1 <see cref="Max"/>. Values that come before Start are ignored.</summary>
    public float Value
    {
        get => value;
        set
        {
            if (this.value == value || mats.Length + texts.Count == 0) return;
            this.value = value;
            Apply();
        }
    }

    protected override void Start()
    {
        mats = [.. GetComponentsInChildren<Renderer>().SelectMany(renderer => renderer.Materials).OfType<Material>()];
        texts = GetComponentsInChildren<WorldText>();
        foreach (var material in mats) material.SetupMaterialWithBlendMode(MaterialExtensions.Mode.Fade);
        Apply();
    }

    private void Apply()
    {
        // Not Math.Clamp, because NaN has to become 0.
        var fraction = value > 0 ? MathF.Min(value, 1) : 0;
        var alpha = Math.Clamp(float.Lerp(Min, Max, fraction), 0, 1);
        foreach (var material in mats) material.SetAlpha(alpha);
        foreach (var text in texts) text.Opacity = alpha;
    }
}
