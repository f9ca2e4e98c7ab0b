using Rollendra.Game.Ui;

namespace Rollendra.Game.Dialogs;

/// <summary>Draws a canvas between half and full size, as the user has chosen.</summary>
public sealed class CanvasScaleSettings : Component, IUiBinding<float>
{
    private OverlayCanvasScaler? scaler;
    private PropertyBinding<float>? option;
    private float value;

    /// <summary>The option for the interface's size; none in a scene that was started without settings.</summary>
    public static PropertyBinding<float>? UiScale { get; set; }

    public event Action<float> OnValueChanged = static _ => { };

    public float Value
    {
        get => value;
        set
        {
            this.value = value;
            if (scaler is not null) scaler.CanvasScale = 0.5f + 0.5f * value;
            OnValueChanged(value);
        }
    }

    protected override void Awake()
    {
        scaler = GetComponent<OverlayCanvasScaler>();
        option = UiScale;
    }

    protected override void Start() => option?.BindProperty(this);

    protected override void OnDestroy() => option?.RemoveBinding(this);
}
