using Rollendra.Game.Input;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Applies the user's interface scale to a canvas.</summary>
public sealed class CanvasScaleSettings : Component, IUiBinding<float>
{
    private OverlayCanvasScaler? scaler;
    private PropertyBinding<float>? option;
    private float value;

    public event Action<float>? OnValueChanged;

    public float Value
    {
        get => value;
        set
        {
            this.value = value;
            if (scaler is not null) scaler.CanvasScale = ScaleOf(value);
            OnValueChanged?.Invoke(value);
        }
    }

    /// <summary>Converts the setting, from 0 to 1, to the scale of canvases, from 0.5 to 1.</summary>
    public static float ScaleOf(float option) => 0.5f + 0.5f * option;

    /// <summary>The inverse of <see cref="ScaleOf"/>. Rounded, because the scale may be inexact.</summary>
    public static float OptionOf(float scale) => MathF.Round(2 * scale - 1, 4);

    protected override void Awake()
    {
        scaler = GetComponent<OverlayCanvasScaler>();

        // There are no settings if the scene was started on its own, without the rest of the game.
        if (SettingsManager.Instance is { IsAlive: true } settings) option = settings.GameplaySettingsManager.UiScale;
    }

    protected override void Start() => option?.BindProperty(this);

    protected override void OnDestroy() => option?.RemoveBinding(this);
}
