/*
 * Lays out the editor's options in a page body: the shortcut list on top, and below it a panel
 * with two columns for backups and material previews. The controls are bound to properties of the
 * builder settings manager, so a change goes directly to the setting and the page holds no values
 * of its own.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Input;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Input.OptionRows;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The options page of the level editor: keyboard shortcuts, automatic backups, and the shape for material previews.</summary>
public sealed class EditorOptionsPage : GONavLink, IView
{
    public override string? AlternativeName => "Options";

    void IView.Build()
    {
        var settings = SettingsManager.Instance.BuilderSettingsManager;
        // Adapts the whole-number setting to the slider, which works with floats. Rounding
        // matters: 12.9 becomes 13, where a plain cast would give 12.
        var backupCount = new PropertyBinding<float>(
            () => settings.Revisions.Value, count => settings.Revisions.Value = (int)MathF.Round(count));
        var minutes = OptionRows.Slider(settings.AutoSaveMinutes, min: 0.5f, max: 30, step: 0.5f, "0.#");
        this.Fill().Holds(PageBody.Around(
            Column(gap: Space.Medium,
                Section("KEYS", View<ShortcutList>()),
                Panel(Row(gap: Space.Large,
                    Column(gap: 0,
                        Switch("MAKE BACKUPS", settings.AutoSave),
                        Line("MINUTES BETWEEN BACKUPS", minutes, width: 200)).Stretching(),
                    Column(gap: 0,
                        Line("BACKUPS KEPT", OptionRows.Slider(backupCount, min: 1, max: 100, step: 1, "0")),
                        Line("MATERIAL PREVIEW", Choice(settings.MaterialPreviewRenderType, Enum.GetValues<MaterialPreviewRenderType>())))
                        .Stretching())).Padded(new Padding(Space.Wide, Space.Small))),
            bottom: Space.Page));
    }
}
