/*
 * Ends the program with and without an unsaved change to the selected block, and expects one
 * backup in the first case and none in the second.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

public sealed class EndTests
{
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Unsaved_changes_are_backed_up_when_the_system_ends_the_program(bool isUnsaved)
    {
        using var editor = new EditorRun();
        if (isUnsaved) editor.Selected!.Transform.Position += Vector3.Up;
        Application.Terminate();
        Assert.Equal(isUnsaved ? 1 : 0, editor.Builder.backup.Revisions.Count);
    }
}
