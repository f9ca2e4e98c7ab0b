/*
 * Holds the editor's key bindings and completes a stored list of them. FillGaps goes through
 * Defaults rather than the stored list, so the result has their order and exactly one entry per
 * default action. Unknown actions drop out, and of several valid entries for one action the first
 * wins.
 */
using Rollendra.Engine.Input;

namespace Rollendra.Game.Input;

/// <summary>A key of the editor and what it does.</summary>
public sealed class BindAction
{
    private const KeyModifiers allModifiers = KeyModifiers.Shift | KeyModifiers.Control | KeyModifiers.Alt | KeyModifiers.Command;

    public string action = "";
    public KeyCode code;
    public KeyModifiers modifiers;

    /// <summary>
    /// Shift with Control passes, as masking out the four allowed modifiers leaves 0; any other bit
    /// makes the binding invalid.
    /// </summary>
    private bool HasKey => code != KeyCode.None && Enum.IsDefined(code) && (modifiers & ~allModifiers) == 0;

    /// <summary>
    /// Each access builds new objects, so changing a binding in one list leaves later defaults
    /// untouched.
    /// </summary>
    public static List<BindAction> Defaults =>
    [
        Key("translationGizmo", KeyCode.W),
        Key("rotationGizmo", KeyCode.E),
        Key("scaleGizmo", KeyCode.Q),
        Key("volumeGizmo", KeyCode.R),
        Key("duplicateBlock", KeyCode.D),
        Key("focusCamera", KeyCode.F),
        Key("deleteBlock", KeyCode.Delete),
        Camera("alignCameraRight", KeyCode.Digit1),
        Camera("alignCameraTop", KeyCode.Digit2),
        Camera("alignCameraBack", KeyCode.Digit3),
        Camera("alignCameraFront", KeyCode.Digit4),
        Camera("alignCameraLeft", KeyCode.Digit5),
        Camera("alignCameraBottom", KeyCode.Digit6),
    ];

    /// <summary>Actions without a valid key get their default one, since the file may have been edited by hand.</summary>
    internal static List<BindAction> FillGaps(List<BindAction> stored) =>
        Defaults.ConvertAll(defaultAction =>
            stored.Find(binding => binding?.action == defaultAction.action && binding.HasKey) ?? defaultAction);

    private static BindAction Key(string action, KeyCode code) => new() { action = action, code = code };

    private static BindAction Camera(string action, KeyCode code) =>
        new() { action = action, code = code, modifiers = KeyModifiers.Shift | KeyModifiers.Control };
}
