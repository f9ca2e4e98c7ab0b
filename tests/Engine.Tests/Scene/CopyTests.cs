using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Scene;

public sealed class CopyTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    private sealed class Part : Component
    {
        public Part? Inside;
        public Part? Outside;
        public List<int[]> Numbers = [];
        public Material? Shared;
        [Stored] private string setting = "";
        private int running;

        public event Action? Event;

        public (string, int, bool) State => (setting, running, Event != null);

        public void Fill()
        {
            setting = "set";
            running = 5;
            Event += () => { };
        }
    }

    [Fact]
    public void Settings_are_copied_deeply_and_references_lead_into_the_copy()
    {
        var outside = new SceneObject("outside").AddComponent<Part>();
        var root = new SceneObject("root").AddComponent<Part>();
        var child = new SceneObject("child", root.Transform).AddComponent<Part>();
        root.Inside = child;
        root.Outside = outside;
        child.Inside = root;
        root.Numbers.Add([1, 2]);
        root.Shared = new Material();
        root.Fill();

        var copy = Copies.Make(root);
        var copiedChild = copy.Transform.GetChild(0).GetComponent<Part>();
        Assert.Same(copiedChild, copy.Inside);
        Assert.Same(copy, copiedChild!.Inside);
        Assert.Same(outside, copy.Outside);
        Assert.Same(root.Shared, copy.Shared);
        Assert.Equal(("set", 0, false), copy.State);

        root.Numbers[0][0] = 9;
        Assert.Equal([1, 2], copy.Numbers[0]);
    }
}
