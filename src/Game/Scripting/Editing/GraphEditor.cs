using System.Diagnostics.CodeAnalysis;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>The script editor. It opens, creates, saves and deletes the scripts in a folder.</summary>
public sealed class GraphEditor : Component, IView
{
    private const string FileExtension = ".json";

    /// <summary>Folder and script to open at the start. If null, the folder for scripts without a level is opened.</summary>
    public static GraphEditorContext? GraphEditorContext;

    private ScriptToolbar toolbar = null!;
    private UndoRedoSnapshots undoRedoSnapshots = null!;
    private GraphEditorUi graphEditorUi = null!;
    private ScriptGraphEditor? scriptEditor;
    private string currentDirectoryPath = "";
    private string? currentScriptName;

    /// <summary>The graph as JSON when it was last opened or saved, to detect unsaved changes.</summary>
    private string? original;

    static GraphEditor() => Application.Ended += static () => GraphEditorContext = null;

    private static DialogUiManager Dialogs => DialogUiManager.Instance;

    private string OpenScriptName => currentScriptName ?? throw new InvalidOperationException("No script is open.");

    public static bool IsScriptDirectoryValid([NotNullWhen(true)] string? path) => Directory.Exists(path);

    public static bool IsScriptFileValid(string? path, [NotNullWhen(true)] string? name) =>
        IsScriptDirectoryValid(path) && name is not null && Utils.IsStringValidFileName(name) && File.Exists(PathOf(path, name));

    /// <summary>Returns an event handler that starts the asynchronous action, and shows a toast if it fails.</summary>
    public static Action WrapError(string? name, Func<Task> action)
    {
        return () => Run().Forget();

        async Task Run()
        {
            try
            {
                await action();
            }
            catch (Exception error)
            {
                LogException(name, error);
            }
        }
    }

    public static Action WrapError(string? name, Action action) => () => Toasts.LogError(name, action);

    /// <summary>Logs the error and shows it as a toast.</summary>
    public static void LogException(string? name, Exception error) => Toasts.LogError(name, error);

    /// <summary>Returns an event handler that runs the callback. If there are unsaved changes, the user has to confirm first.</summary>
    public Action WarnUnsaved(string name, Action callback) => WrapError(name, async () =>
    {
        const string question = "You have unsaved changes. Do you want to discard them?";
        if (IsUnsavedChanges() && await Dialogs.WarningYesNoCancelAsync(question) is not true) return;
        callback();
    });

    public bool IsUnsavedChanges() => scriptEditor is not null && scriptEditor.Text != original;

    /// <summary>Opens a script. If its file can't be read, throws and leaves the current script open.</summary>
    public void OpenGraph(string path, string name)
    {
        var file = PathOf(path, name);

        scriptEditor = new ScriptGraphEditor { Graph = ReadScript(file) };
        original = scriptEditor.Text;
        currentDirectoryPath = path;
        currentScriptName = name;
        SetLabel(Path.GetFullPath(file));
        undoRedoSnapshots.ScriptEditor = scriptEditor;

        try
        {
            RestoreUnsavedChanges();
        }
        catch (Exception error)
        {
            // The script can still be opened without its backup.
            LogException("Unsaved Changes", error);
        }

        graphEditorUi.OpenScript(scriptEditor);
    }

    public void OpenDir(string path)
    {
        SetLabel(null);
        currentDirectoryPath = path;
    }

    /// <summary>Closes the script file. Its graph stays on the canvas.</summary>
    public void CloseGraph()
    {
        currentScriptName = null;
        SetLabel(null);
    }

    public void SetLabel(string? scriptPath) => toolbar.ShowPath(scriptPath);

    void IView.Build()
    {
        undoRedoSnapshots = SceneObject.AddComponent<UndoRedoSnapshots>();
        this.OnLayer(UiLayer.Race).Holds(
            graphEditorUi = View<GraphEditorUi>().Fill(top: EditorToolbar.Height),
            toolbar = View<ScriptToolbar>());
        toolbar.ShowButtonsOf(graphEditorUi);
        toolbar.openButton.WhenClicked(WrapError("Open Script", ChooseScript));
        toolbar.addButton.WhenClicked(WarnUnsaved("New Script", WrapError("New Script", NewScript)));
        toolbar.saveButton.WhenClicked(WrapError("Save Script", Save));
        toolbar.deleteButton.WhenClicked(WrapError("Delete Script", Delete));
        toolbar.exploreButton.WhenClicked(WrapError("Explore Script Directory", () => Utils.OpenInExplorer(currentDirectoryPath)));
        toolbar.closeButton.WhenClicked(WarnUnsaved("Exit", Exit));
    }

    protected override void Awake() => Application.Terminated += BackUpUnsavedChanges;

    protected override void OnDestroy() => Application.Terminated -= BackUpUnsavedChanges;

    protected override void OnEnable() => UiNavManager.Disabled = true;

    protected override void OnDisable() => UiNavManager.Disabled = false;

    /// <summary>Opens the folder and script from <see cref="GraphEditorContext"/>. Errors are shown as a toast.</summary>
    protected override void Start() => Toasts.LogError("Script Setup", () =>
    {
        var (folder, name) = GraphEditorContext ?? new(CreateLooseScriptsFolder(), null);
        if (!IsScriptDirectoryValid(folder)) throw new DirectoryNotFoundException($"Directory [{folder}] does not exist.");
        OpenDir(folder);
        if (IsScriptFileValid(folder, name)) OpenGraph(folder, name);
    });

    /// <summary>Returns the folder for scripts that don't belong to a level.</summary>
    private static string CreateLooseScriptsFolder() => Directory.CreateDirectory(Context.LooseScriptsFolder).FullName;

    private static string PathOf(string folder, string name) => Path.Combine(folder, name + FileExtension);

    /// <summary>Returns the file that unsaved changes are written to when the operating system ends the game.</summary>
    private static string BackupPathOf(string folder, string name) =>
        PathOf(Path.Combine(folder, PrefabManipulation.BackupFolder), name);

    private static List<Node> ReadScript(string file)
    {
        // Scripts are converted to the current format when the game starts. Files that were copied here since then may still have the old
        // one, so read them as GraphData_1_4_9, which supports both. create() converts a record to the current format.
        var oldRecords = JsonUtils.FromJson<GraphData_1_4_9>(PlainFile.ReadText(file))?.Nodes;
        if (oldRecords is null || oldRecords.Contains(null))
            throw new InvalidDataException($"[{Path.GetFileNameWithoutExtension(file)}] isn't a script.");

        var records = oldRecords.ConvertAll(static record => record!.create());
        return Serializer.DeserializeGraph(records);
    }

    private static void WriteScript(string file, List<NodeData> nodes) =>
        SafeFile.Write(file, JsonUtils.ToJson(new Script { Nodes = nodes, Version = Application.Version })!);

    /// <summary>Returns to the level editor.</summary>
    private static void Exit()
    {
        // Reload all scripts. The edited ones may belong to the level or to a global group.
        LevelSession.Settings.Level?.ResourceManager?.ScriptProvider.Load();
        foreach (var group in Context.Instance.GlobalBlockSource.Definitions) group.Resource?.ScriptProvider.Load();

        // LoadBuilder() would open the level that was played last, which may be the one behind the main menu.
        LevelLoader.Instance.LoadEditor();
    }

    private void BackUpUnsavedChanges()
    {
        if (currentScriptName is { } name && IsUnsavedChanges())
            WriteScript(BackupPathOf(currentDirectoryPath, name), Serializer.SerializeGraph(scriptEditor!.Graph));
    }

    /// <summary>Loads the backup of unsaved changes, if there is one. The changes still count as unsaved.</summary>
    private void RestoreUnsavedChanges()
    {
        var backup = BackupPathOf(currentDirectoryPath, OpenScriptName);
        if (!File.Exists(backup)) return;

        scriptEditor!.Graph = ReadScript(backup);
        File.Move(backup, backup + ".old", overwrite: true);
        const string message = "They were not saved when the program ended. Control+Z undoes them.";
        Toasts.Instance.Left.Show(GoogleIcons.restore, "Your changes are back", message, duration: 6);
    }

    private List<string> ScriptNames() =>
    [
        .. Directory.EnumerateFiles(currentDirectoryPath, "*" + FileExtension)
            .Select(file => Path.GetFileNameWithoutExtension(file))
            .Order(StringComparer.OrdinalIgnoreCase),
    ];

    private async Task ChooseScript()
    {
        var name = await Dialogs.FilterDialog(ScriptNames());
        if (name is null) return;

        var openScript = WarnUnsaved("Open Script", () => OpenGraph(currentDirectoryPath, name));
        openScript();
    }

    private async Task NewScript()
    {
        var enteredName = await Dialogs.TextBuilderAsync(GoogleIcons.edit, "Script Name", "New Script");
        if (enteredName is null) return;

        var name = Utils.AlternativeName(ScriptNames(), Utils.CheckFileName(enteredName));
        WriteScript(PathOf(currentDirectoryPath, name), []);
        OpenGraph(currentDirectoryPath, name);
    }

    private void Save()
    {
        var file = PathOf(currentDirectoryPath, OpenScriptName);
        var nodes = Serializer.SerializeGraph(scriptEditor!.Graph);
        WriteScript(file, nodes);
        original = JsonUtils.ToJson(nodes);
        Toasts.Instance.Left.Show(GoogleIcons.check, "Saved", "Script successfully saved", duration: 2);
    }

    private async Task Delete()
    {
        var isConfirmed = await Dialogs.WarningYesNoCancelAsync($"Are you sure you want to delete [{OpenScriptName}]") is true;
        if (!isConfirmed) return;

        File.Delete(PathOf(currentDirectoryPath, OpenScriptName));
        CloseGraph();
    }
}
